#include "game/combat/statuses/status_event_behaviours.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ApplyOnDamageDealtStatusBehaviour);
REGISTER_TYPE(ApplyOnDamageReceivedStatusBehaviour);
REGISTER_TYPE(ApplyOnHitReceivedStatusBehaviour);
REGISTER_TYPE(ApplyOverHpLostStatusBehaviour);
REGISTER_TYPE(ApplyOnDeathStatusBehaviour);
REGISTER_TYPE(ApplyOnProjectileDestroyedStatusBehaviour);

namespace {

bool HasAnyOf(const std::vector<School>& schools, const std::vector<School>& wanted) {
  return std::ranges::any_of(schools, [&](School school) { return Contains(wanted, school); });
}

// Two thresholds of 0.1 leave slightly less than 0.8: a health of exactly 80 % has to reach them.
constexpr float RoundingError = 1e-5f;

constexpr float SmallestLostPart = 0.01f;  // smaller ones would fire a hundred times and more for one blow

}  // namespace

void SkillStatusBehaviour::WatchSkills() {
  const auto& skills = StatusTarget()->Skills;
  if (!skills) return;
  for (const auto& skill : skills->Skills) RegisterOnSkill(skill);
  skills->OnSkillEquipped += Reaction(&SkillStatusBehaviour::RegisterOnSkill);
  skills->OnSkillUnequipped += Reaction(&SkillStatusBehaviour::UnregisterFromSkill);
}

void SkillStatusBehaviour::RegisterOnSkill(const SkillContextPtr& skill) {
  UnregisterFromSkill(skill);
  if (skill && skill->Skill) Watch(*skill->Skill);
}

void SkillStatusBehaviour::UnregisterFromSkill(const SkillContextPtr& skill) {
  if (skill && skill->Skill) StopReactingTo(*skill->Skill);
}

Routine ApplyOnDamageDealtStatusBehaviour::ExecuteBehaviour() {
  switch (_damageSource) {
    case DamageSource::Hit:
      WatchSkills();
      co_return;
    case DamageSource::AllDamage:
      StatusTarget()->OnDamageDealt +=
          Reaction(&ApplyOnDamageDealtStatusBehaviour::ApplyEffectsOnDamageDealt);
      co_return;
  }
  throw ArgumentOutOfRange("_damageSource", _damageSource);
}

void ApplyOnDamageDealtStatusBehaviour::Watch(SkillCore& skill) {
  skill.OnSkillHitBehaviour += Reaction(&ApplyOnDamageDealtStatusBehaviour::ApplyEffectsOnHit, &skill);
  if (_firstHitOnly)
    skill.PreSkillStartBehaviour += Reaction(&ApplyOnDamageDealtStatusBehaviour::ResetFirstHit, &skill);
}

void ApplyOnDamageDealtStatusBehaviour::ResetFirstHit(Ref<FighterEntity>, Ref<FighterEntity>,
                                                      const OriginPtr&) {
  _hasAlreadyTriggered = false;
}

void ApplyOnDamageDealtStatusBehaviour::StopBehaviour() {
  if (_damageSource == DamageSource::AllDamage) StatusBehaviour::StopBehaviour();
}

void ApplyOnDamageDealtStatusBehaviour::ResetBehaviour() {
  _hasAlreadyTriggered = false;
  StatusBehaviour::ResetBehaviour();
}

bool ApplyOnDamageDealtStatusBehaviour::IsWanted(bool isCritical, const std::vector<School>& schools,
                                                 DamageChannel channel) const {
  return (isCritical || !_requiresCrit) && (!_filterSchool || HasAnyOf(schools, _validSchools)) &&
         Contains(_validChannels, channel);
}

const Ref<FighterEntity>& ApplyOnDamageDealtStatusBehaviour::Chosen(const Ref<FighterEntity>& damaged) const {
  switch (_target) {
    case TargetType::StatusTarget:
      return StatusTarget();
    case TargetType::DamageReceiver:
      return damaged;
  }
  throw ArgumentOutOfRange("_target", _target);
}

void ApplyOnDamageDealtStatusBehaviour::ApplyEffectsOnHit(Ref<FighterEntity>, Ref<FighterEntity>,
                                                          const std::shared_ptr<const HitDescription>& hit,
                                                          const OriginPtr&) {
  auto context = hit->Origin ? hit->Origin->FinalApplierContext() : nullptr;
  auto applier = context ? context->Applier() : nullptr;
  if (!IsWanted(hit->IsCriticalHit, applier ? applier->Schools() : std::vector<School>(), hit->DamageChannel))
    return;
  if (_firstHitOnly && _hasAlreadyTriggered) return;
  _hasAlreadyTriggered = true;
  if (ApplyEffectsWithDamage(Chosen(hit->Target), hit->DamagesAmount)) StatusBehaviour::StopBehaviour();
}

void ApplyOnDamageDealtStatusBehaviour::ApplyEffectsOnDamageDealt(const LandedDamage& damage) {
  if (!IsWanted(damage.IsCriticalHit, damage.Schools, damage.DamageChannel)) return;
  ApplyEffectsWithDamage(Chosen(damage.Target), damage.Damage);
}

void ApplyOnDamageReceivedStatusBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_damageTypes.empty() || _damageChannels.empty())
    tell("without _damageTypes and _damageChannels it reacts to nothing");
  if (_condition == Condition::StacksOfStatus) _statusToCheck.CheckThatItPicks("_statusToCheck", tell);
}

Routine ApplyOnDamageReceivedStatusBehaviour::ExecuteBehaviour() {
  StatusTarget()->OnDamageReceived += Reaction(&ApplyOnDamageReceivedStatusBehaviour::ApplyEffectsOnDamage);
  co_return;
}

void ApplyOnDamageReceivedStatusBehaviour::ApplyEffectsOnDamage(const LandedDamage& damage) {
  if (!Contains(_damageTypes, damage.DamageType) || !Contains(_damageChannels, damage.DamageChannel) ||
      !IsFulfilled(damage))
    return;
  bool onlyHp = _condition == Condition::OnlyHpDamageAmount;
  ApplyEffectsWithDamage(FindTarget(damage), onlyHp ? damage.HealthPart : damage.Damage);
}

bool ApplyOnDamageReceivedStatusBehaviour::IsFulfilled(const LandedDamage& damage) const {
  const auto& receiver = StatusTarget();
  switch (_condition) {
    case Condition::None:
      return true;
    case Condition::CriticalDamage:
      return damage.IsCriticalHit;
    case Condition::MaxHpPercentage:
      return receiver->Attributes.GetCurrentAmountPercentage(AttributeType::Hp) <= _maxHpPercentage;
    case Condition::SpecificSchools:
      return HasAnyOf(damage.Schools, _validSchools);
    case Condition::StacksOfStatus: {
      int stacks = receiver->Statuses->GetStatusCurrentStacksAmount(*_statusToCheck.GetStatus(receiver));
      return stacks >= _minStatusStacks && stacks <= _maxStatusStacks;
    }
    case Condition::MinDamageAmount:
      return static_cast<float>(damage.Damage) > _minDamageAmount;
    case Condition::OnlyHpDamageAmount:
      return damage.HealthPart > 0;
  }
  throw ArgumentOutOfRange("_condition", _condition);
}

Ref<FighterEntity> ApplyOnDamageReceivedStatusBehaviour::FindTarget(const LandedDamage& damage) const {
  switch (_effectsTarget) {
    case BehaviourEffectsTarget::DamageReceiver:
      return StatusTarget();
    case BehaviourEffectsTarget::DamageDealer:
      return damage.Caster;
    case BehaviourEffectsTarget::ClosestTarget:  // of the dealer
      return damage.Caster
                 ? ClosestFoe(StatusTarget()->Owner().Position(), damage.Caster->Team, StatusTarget())
                 : nullptr;
  }
  throw ArgumentOutOfRange("_effectsTarget", _effectsTarget);
}

Routine ApplyOnHitReceivedStatusBehaviour::ExecuteBehaviour() {
  StatusTarget()->OnHitReceived += Reaction(&ApplyOnHitReceivedStatusBehaviour::ApplyEffectsOnHit);
  co_return;
}

void ApplyOnHitReceivedStatusBehaviour::ResetBehaviour() {
  _preventApplication = false;
  StatusBehaviour::ResetBehaviour();
}

void ApplyOnHitReceivedStatusBehaviour::ApplyEffectsOnHit(const ReceivedHit& hit) {
  bool isReceived = _applyWhenImmuneToHits || StatusTarget()->HarmAuthorizer.CanReceive(FighterHarmType::Hit);
  if (_preventApplication || !isReceived || (_requiresCrit && !hit.IsCriticalHit)) return;
  auto target = FindTarget(hit);
  _preventApplication = _canApplyOnce;
  if (_delay > 0)
    StartRoutine(ApplyLater(target, hit.Amount));
  else
    ApplyEffectsWithDamage(target, hit.Amount);
}

Ref<FighterEntity> ApplyOnHitReceivedStatusBehaviour::FindTarget(const ReceivedHit& hit) const {
  switch (_effectsTarget) {
    case BehaviourEffectsTarget::HitReceiver:
      return StatusTarget();
    case BehaviourEffectsTarget::HitDealer:
      return hit.Caster;
    case BehaviourEffectsTarget::Player:
      return CurrentPlayerFighter();
  }
  throw ArgumentOutOfRange("_effectsTarget", _effectsTarget);
}

Routine ApplyOnHitReceivedStatusBehaviour::ApplyLater(Ref<FighterEntity> target, int damageAmount) {
  co_await Seconds(_delay);
  ApplyEffectsWithDamage(target, damageAmount);
}

void ApplyOverHpLostStatusBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_hpLostPercentageToTrigger < SmallestLostPart)
    tell(fmt::format("_hpLostPercentageToTrigger has to be at least {}", SmallestLostPart));
}

// What was lost before doesn't count.
Routine ApplyOverHpLostStatusBehaviour::ExecuteBehaviour() {
  _currentTriggerThreshold = StatusTarget()->Attributes.GetCurrentAmountPercentage(AttributeType::Hp) -
                             std::max(_hpLostPercentageToTrigger, SmallestLostPart);
  StatusTarget()->OnDamageReceived += Reaction(&ApplyOverHpLostStatusBehaviour::ApplyEffectsOnDamage);
  co_return;
}

void ApplyOverHpLostStatusBehaviour::ApplyEffectsOnDamage(const LandedDamage& damage) {
  float health = StatusTarget()->Attributes.GetCurrentAmountPercentage(AttributeType::Hp);
  float part = std::max(_hpLostPercentageToTrigger, SmallestLostPart);
  while (IsBehaviourActive() && health <= _currentTriggerThreshold + RoundingError) {
    _currentTriggerThreshold -= part;
    if (!ApplyEffectsWithDamage(StatusTarget(), damage.Damage)) return;
  }
}

Routine ApplyOnDeathStatusBehaviour::ExecuteBehaviour() {
  StatusTarget()->OnDeath += Reaction(&ApplyOnDeathStatusBehaviour::ApplyEffectsOnDeath);
  co_return;
}

void ApplyOnDeathStatusBehaviour::ApplyEffectsOnDeath() {
  switch (_targeting) {
    case Targeting::Self:
      ApplyEffectsToRegisteredTarget();
      return;
    case Targeting::OppositePlayerTeamExceptSelf:
      for (const auto& foe : FoesOf(FighterTeam::Player, StatusTarget()))
        if (!ApplyEffects(foe)) return;
      return;
  }
  throw ArgumentOutOfRange("_targeting", _targeting);
}

Routine ApplyOnProjectileDestroyedStatusBehaviour::ExecuteBehaviour() {
  StatusTarget()->OnProjectileDestroyed +=
      Reaction(&ApplyOnProjectileDestroyedStatusBehaviour::ApplyEffectsOnProjectileDestroyed);
  co_return;
}

void ApplyOnProjectileDestroyedStatusBehaviour::ApplyEffectsOnProjectileDestroyed(
    Ref<FighterEntity>, Ref<FighterEntity> projectileCaster) {
  switch (_target) {
    case EffectsTarget::ProjectileDestroyer:
      ApplyEffectsToRegisteredTarget();
      return;
    case EffectsTarget::ProjectileCaster:
      ApplyEffects(projectileCaster);
      return;
  }
  throw ArgumentOutOfRange("_target", _target);
}

}  // namespace game
