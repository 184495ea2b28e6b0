#include "game/combat/effects/damage_effects.h"

#include <algorithm>
#include <cmath>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/statuses/status_effect.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DealHitCombatEffect);
REGISTER_TYPE(DealDamageCombatEffect);
REGISTER_TYPE(DealAdditionalDamagesCombatEffect);
REGISTER_TYPE(DealDamageBasedOnGenericParameterCombatEffect);
REGISTER_TYPE(DealDamageBasedOnStatusCombatEffect);
REGISTER_TYPE(DealHpPercentageDamageCombatEffect);
REGISTER_TYPE(SplitDamageAmongstFighters);

namespace {

using Fighters = std::vector<Ref<FighterEntity>>;

void RemoveFrom(const Ref<FighterEntity>& fighter, const StatusCore& status) {
  if (fighter && fighter->Statuses) fighter->Statuses->RemoveStatus(status);
}

Fighters FightersWith(const StatusCore& status) {
  Fighters found;
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (fighter && fighter->Statuses && fighter->Statuses->IsStatusApplied(status)) found.push_back(fighter);
  return found;
}

bool HasAtMost(const FighterEntity& fighter, float percentageOfHp) {
  return fighter.CurrentHp() / fighter.MaxHp() <= percentageOfHp / 100;
}

}  // namespace

template <class Effect>
void HitEffect<Effect>::Strike(HitDescription hit) const {
  hit.DamageType = _damageType;
  hit.HitstunPreset = &HitstunPreset::GetFromBaseEnumValue(_hitstunPreset);
  hit.KnockbackConfig = _knockbackConfig;
  hit.OnHitSound = _onHitSound;
  hit.RotateFxParticleClips = _rotateOnHitParticles;
  hit.ScreenShakeType = _screenShakeOnHit;
  hit.FreezeFrames = _freezeFrameOnHit;
  hit.TriggerBlink = _triggerBlink;
  hit.FloatingTextSize = _floatingTextSize;
  Managers::Fighters->HitFighter(std::make_shared<HitDescription>(std::move(hit)));
}

template class HitEffect<InstantCombatEffect>;
template class HitEffect<StatusEffect>;

DealHitCombatEffect::Blow DealHitCombatEffect::ComputeBlow(const Ref<FighterEntity>& caster,
                                                           const Ref<FighterEntity>& target,
                                                           const EffectsOriginExtraData& origin) const {
  int damage = _damagesAmount.Scaled(origin);
  if (_condition == Condition::SplitDamageAmongAllFightersWithStatus) {
    Fighters targets = FightersWith(*_statusToCheck.GetStatus(caster));
    int count = std::max(1, static_cast<int>(targets.size()));
    return {std::move(targets), damage / count};
  }

  if (!Lives(target)) return {};
  switch (_condition) {
    case Condition::None:
      break;
    case Condition::ValidTargets:
      if (!TargetSelectionUtils::IsTargetValid(caster, target, _validTargets, origin.OriginId)) return {};
      break;
    case Condition::MultiplyByStatusStacks: {
      int stacks =
          StacksOn(Chosen(_statusStacksTarget, caster, target), *_statusStacksToCheck.GetStatus(caster));
      if (stacks == 0) return {};
      damage = RoundHalfEven(_statusStacksMultiplier.Scaled(origin) *
                             (static_cast<float>(stacks) * static_cast<float>(damage)));
      break;
    }
    default:
      throw ArgumentOutOfRange("_condition", _condition);
  }
  return {{target}, damage};
}

void DealHitCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                const OriginPtr& origin) {
  auto [targets, damage] = ComputeBlow(caster, target, *origin);
  if (targets.empty()) return;

  // One throw for all of them.
  bool isCritical = TargetSelectionUtils::CalculateIfCriticalHit(
      origin->SnapshotOrDefaults()[AttributeType::CritChance],
      static_cast<float>(_baseExtraCritRate.Scaled(*origin)), target);
  for (const auto& struck : targets) {
    Strike({.Caster = caster,
            .Target = struck,
            .DamagesAmount = damage,
            .IsCriticalHit = isCritical,
            .Origin = origin,
            .FxParticleClips = _onHitParticleClips});
    if (_removeStatusAfterDamage) RemoveFrom(struck, *_statusToCheck.GetStatus(caster));
  }
}

template <class Effect>
void DirectDamageEffect<Effect>::Deal(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                      int amount, const OriginPtr& origin) const {
  Managers::Fighters->DealDamagesToFighter(
      {.Caster = caster,
       .Target = target,
       .Amount = amount,
       .Origin = origin,
       .DamageType = _damageType,
       .DamageChannel = _damageChannel,
       .HitstunPreset = &HitstunPreset::GetFromBaseEnumValue(_hitstunPreset),
       .CanCrit = _canCrit,
       .BonusCritChance = _criticalStikeBonusChance,
       .BonusCritDamageMultiplier = _criticalStikeBonusDamageMult + 1,
       .HitSound = _onHitSound,
       .FxParticleClips = _fxClips,
       .TriggerBlink = _triggerBlink,
       .FloatingTextSize = _floatingTextSize});
}

template <class Effect>
void DirectDamageEffect<Effect>::FreezeAndShake(const FighterEntity& target) const {
  bool isEnemy = TargetSelectionUtils::IsOppositeTeam(FighterTeam::Player, target.Team);
  Managers::Fx->FreezeFramesThenScreenShake(!_freezeFrame ? FreezeFrameType::None
                                            : isEnemy     ? FreezeFrameType::OnEnemyHit
                                                          : FreezeFrameType::OnPlayerHit,
                                            _screenShake);
}

template class DirectDamageEffect<InstantCombatEffect>;
template class DirectDamageEffect<StatusEffect>;

bool FollowingDamageCombatEffect::IsMeant(const Ref<FighterEntity>& target,
                                          const EffectsOriginExtraData& origin) const {
  return Lives(target) &&
         (_condition != Condition::MaxHpPercentage || HasAtMost(*target, _maxHpPercentage.Scaled(origin)));
}

// Whole, but perhaps more than an int can hold.
double FollowingDamageCombatEffect::PartOfHit(const EffectsOriginExtraData& origin) const {
  if (!origin.HitDescription) return 0;
  double percentage = _originHitDamagesPercentage.Scaled(origin);
  return std::floor(percentage * origin.HitDescription->DamagesAmount / 100);
}

void DealDamageCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                   const OriginPtr& origin) {
  if (!IsMeant(target, *origin)) return;
  double extra = _dealsAdditionalDamage ? PartOfHit(*origin) : 0;
  Deal(caster, target, Truncated(_damageAmount.Scaled(*origin) + extra), origin);
  FreezeAndShake(*target);
}

void DealAdditionalDamagesCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                              const Ref<FighterEntity>& target, const OriginPtr& origin) {
  if (!origin->HitDescription || !IsMeant(target, *origin)) return;
  Deal(caster, target, Truncated(PartOfHit(*origin)), origin);
  FreezeAndShake(*target);
}

void DealDamageBasedOnGenericParameterCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                                          const Ref<FighterEntity>& target,
                                                          const OriginPtr& origin) {
  if (!Lives(target)) return;
  float amount = origin->GenericParameter * _genericParameterMultiplierValue.Scaled(*origin) +
                 static_cast<float>(_flatDamage.Scaled(*origin));
  Deal(caster, target, RoundHalfEven(amount), origin);
  FreezeAndShake(*target);
}

void DealDamageBasedOnStatusCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                                const Ref<FighterEntity>& target, const OriginPtr& origin) {
  if (!Lives(target)) return;
  const auto& holder = _statusTarget == TargetType::Caster ? caster : target;
  const StatusCore& status = *_status.GetStatus(caster);
  int stacks = std::min(_maxStacksToTakeIntoAccount.Scaled(*origin), StacksOn(holder, status));
  auto count = static_cast<float>(stacks);
  float amount = _damagePerStack.Scaled(*origin) * count + static_cast<float>(_flatDamage.Scaled(*origin));
  Deal(caster, target, RoundHalfEven(amount * (_bonusDamagePercentagePerStack * count / 100 + 1)), origin);
  FreezeAndShake(*target);
  if (_removeStacksAfterDamage && holder && holder->Statuses)
    holder->Statuses->RemoveStatusStacks(status, stacks, Channel());
}

void DealHpPercentageDamageCombatEffect::Apply(const Ref<FighterEntity>& caster,
                                               const Ref<FighterEntity>& target, const OriginPtr& origin) {
  if (!Lives(target)) return;
  switch (_condition) {
    case Condition::None:
      break;
    case Condition::MaxHpPercentage:
      if (!HasAtMost(*target, _maxHpPercentage.Scaled(*origin))) return;
      break;
    case Condition::ValidTargets:
      if (!TargetSelectionUtils::IsTargetValid(caster, target, _validTargets, origin->OriginId)) return;
      break;
    default:
      throw ArgumentOutOfRange("_condition", _condition);
  }
  Deal(caster, target, Truncated(_damageAmount.Scaled(*origin) * target->MaxHp() / 100), origin);
  FreezeAndShake(*target);
}

void SplitDamageAmongstFighters::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>&,
                                       const OriginPtr& origin) {
  const StatusCore& status = *_statusPicker.GetStatus(caster);
  Fighters sharers = FightersWith(status);
  if (sharers.empty()) return;
  int part = _damageAmount.Scaled(*origin) / static_cast<int>(sharers.size());
  for (const auto& fighter : sharers) {
    Deal(caster, fighter, part, origin);
    if (_removeStatusAfterDamage) RemoveFrom(fighter, status);
  }
  FreezeAndShake(*sharers.front());
}

}  // namespace game
