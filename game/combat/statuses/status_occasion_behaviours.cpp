#include "game/combat/statuses/status_occasion_behaviours.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ApplyOnSkillCastStatusBehaviour);
REGISTER_TYPE(ApplyOnSkillEndStatusBehaviour);
REGISTER_TYPE(ApplyOnStatusAppliedStatusBehaviour);
REGISTER_TYPE(ApplyOnStatusRefreshStatusBehaviour);
REGISTER_TYPE(ApplyOnStatusRemovalStatusBehaviour);

Routine ApplyOnSkillCastStatusBehaviour::ExecuteBehaviour() {
  if (_triggersWithWeaponSkills) WatchSkills();
  if (!_triggersWithCharacterSkill || !CurrentPlayerFighter()) co_return;
  RegisterOnCharacterSkill();
  PlayerFighter::WhenCharacterSkillChanges(
      Reaction(&ApplyOnSkillCastStatusBehaviour::RegisterOnCharacterSkill));
}

void ApplyOnSkillCastStatusBehaviour::Watch(SkillCore& skill) {
  skill.PreSkillStartBehaviour += Reaction(&ApplyOnSkillCastStatusBehaviour::OnSkillStart, &skill);
}

void ApplyOnSkillCastStatusBehaviour::RegisterOnCharacterSkill() {
  if (_characterSkill) StopReactingTo(*_characterSkill);
  _characterSkill = PlayerFighter::CharacterSkill();
  if (_characterSkill) Watch(*_characterSkill);
}

void ApplyOnSkillCastStatusBehaviour::OnSkillStart(Ref<FighterEntity>, Ref<FighterEntity>, const OriginPtr&) {
  ApplyEffectsToRegisteredTarget();
}

Routine ApplyOnSkillEndStatusBehaviour::ExecuteBehaviour() {
  WatchSkills();
  co_return;
}

void ApplyOnSkillEndStatusBehaviour::Watch(SkillCore& skill) {
  skill.PostSkillEndBehaviour += Reaction(&ApplyOnSkillEndStatusBehaviour::OnSkillEnd, &skill);
}

void ApplyOnSkillEndStatusBehaviour::OnSkillEnd(Ref<FighterEntity>, const OriginPtr&) {
  ApplyEffectsToRegisteredTarget();
}

void ApplyOnStatusAppliedStatusBehaviour::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_validStatus.empty()) tell("_validStatus is empty");
  for (const auto& valid : _validStatus) valid.CheckThatItPicks("_validStatus", tell);
  if (_condition == ConditionType::RequiresStatusImmunity)
    _statusImmunityCheck.CheckThatItPicks("_statusImmunityCheck", tell);
}

Routine ApplyOnStatusAppliedStatusBehaviour::ExecuteBehaviour() {
  auto react = Reaction(&ApplyOnStatusAppliedStatusBehaviour::ApplyEffectsOnStatusApplied);
  switch (_statusAppliedType) {
    case StatusAppliedType::AppliedByStatusTarget:
      StatusTarget()->OnStatusAppliedByFighter += react;
      co_return;
    case StatusAppliedType::AppliedOnStatusTarget:
      StatusTarget()->OnStatusAppliedOnFighter += react;
      co_return;
  }
  throw ArgumentOutOfRange("_statusAppliedType", _statusAppliedType);
}

void ApplyOnStatusAppliedStatusBehaviour::ApplyEffectsOnStatusApplied(const AppliedStatus& applied) {
  if (applied.Status && applied.Target && IsWanted(applied) && IsFulfilled(applied.Target))
    ApplyEffectsWithDamage(applied.Target, applied.Stacks);
}

bool ApplyOnStatusAppliedStatusBehaviour::IsWanted(const AppliedStatus& applied) const {
  bool isValid = std::ranges::any_of(_validStatus, [&](const StatusPicker& valid) {
    return valid.GetStatus(applied.Caster)->Id() == applied.Status->Id();
  });
  if (!isValid || (_filterOnStatusApplyChannel && applied.DamageChannel != _statusApplyChannel)) return false;
  if (!_filterOnCurrentStacksAmount) return true;
  auto stacks = static_cast<float>(applied.Target->Statuses->GetStatusCurrentStacksAmount(*applied.Status));
  return stacks >= _minStackAmount && stacks <= _maxStackAmount;
}

bool ApplyOnStatusAppliedStatusBehaviour::IsFulfilled(const Ref<FighterEntity>& receiver) const {
  switch (_condition) {
    case ConditionType::None:
      return true;
    case ConditionType::RequiresStatusImmunity: {
      auto status = _statusImmunityCheck.GetStatus(receiver);
      return std::ranges::any_of(receiver->StatusImmunities,
                                 [&](const auto& immunity) { return immunity->Id() == status->Id(); });
    }
  }
  throw ArgumentOutOfRange("_condition", _condition);
}

bool ApplyOnStatusRefreshStatusBehaviour::UpdateParameters(int newStacksAmount, int) {
  return newStacksAmount >= RequiredStacks() ? ApplyEffectsToRegisteredTarget() : IsBehaviourActive();
}

int ApplyOnStatusRefreshStatusBehaviour::RequiredStacks() const {
  switch (_conditions) {
    case ApplyConditions::None:
      return 0;
    case ApplyConditions::MinStacks:
      return _minStacks;
    case ApplyConditions::MaxStacks:
      return _maxStacks;
  }
  throw ArgumentOutOfRange("_conditions", _conditions);
}

void ApplyOnStatusRemovalStatusBehaviour::StopBehaviour() {
  if (!StatusTarget() || !IsFulfilled()) return;
  switch (_targeting) {
    case Targeting::Self:
      return ApplyRemovalEffectsToRegisteredTarget();
    case Targeting::OppositePlayerTeamExceptSelf:
      for (const auto& foe : FoesOf(FighterTeam::Player, StatusTarget()))
        if (foe) ApplyRemovalEffects(foe);
      return;
  }
  throw ArgumentOutOfRange("_targeting", _targeting);
}

bool ApplyOnStatusRemovalStatusBehaviour::IsFulfilled() const {
  switch (_condition) {
    case ApplyCondition::None:
      return true;
    case ApplyCondition::StackAmount: {
      int stacks = StatusTarget()->Statuses->GetStatusCurrentStacksAmount(*_status);
      return stacks >= _minStackAmount && stacks <= _maxStackAmount;
    }
  }
  throw ArgumentOutOfRange("_condition", _condition);
}

}  // namespace game
