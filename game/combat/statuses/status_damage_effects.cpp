#include "game/combat/statuses/status_damage_effects.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/errors.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DealDamageStatusEffect);
REGISTER_TYPE(DealDamageBasedOnStatusStatusEffect);
REGISTER_TYPE(DealHitBasedOnStatusStatusEffect);
REGISTER_TYPE(DealAdditionalDamagesStatusEffect);
REGISTER_TYPE(DestroyFighterStatusEffect);
REGISTER_TYPE(MarkStrikeStatusEffect);
REGISTER_TYPE(HealStatusEffect);
REGISTER_TYPE(GainGreyHealthBasedOnHitDamageStatusEffect);
REGISTER_TYPE(AddShieldStatusEffect);

namespace {

int DamageByStacks(const Ref<FighterEntity>& target, const StatusCore& counted, float perStack, int flat) {
  return RoundHalfEven(perStack * static_cast<float>(StacksOn(target, counted)) + static_cast<float>(flat));
}

bool CanBeStruck(const Ref<FighterEntity>& fighter) {
  return Lives(fighter) && fighter->HarmAuthorizer.CanReceive(FighterHarmType::Targetable);
}

Routine StrikeLater(DirectDamage damage, float delay) {
  co_await Seconds(delay);
  if (CanBeStruck(damage.Target)) Managers::Fighters->DealDamagesToFighter(damage);
}

// Its particle and sound come first, and the damage after a delay.
struct Strike {
  DirectDamage Damage;
  float Delay;
  Ref<AnimationClip> Particle;
  Ref<SoundEvent> Sound;

  void At(const Ref<FighterEntity>& fighter) const {
    if (!CanBeStruck(fighter)) return;
    if (Particle)
      Managers::Fx->InstantiateStaticParticleInWorldSpace({Particle},
                                                          fighter->GraphicsCenter(GraphicsHeight::Feet), 0,
                                                          {.SortingLayer = FxSpawnSortingLayer::Default});
    engine::Sound::PlayOnce(Sound);
    auto landing = Damage;
    landing.Target = fighter;
    Managers::Fighters->StartRoutine(StrikeLater(landing, Delay));
  }
};

}  // namespace

void DealDamageStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                         const OriginPtr& origin) {
  auto stacks = static_cast<float>(status->CurrentStacksAmount());
  Deal(status->Caster(), target, RoundHalfEven(_damageAmount.Scaled(*origin) * stacks), origin);
  FreezeAndShake(*target);
}

void DealDamageBasedOnStatusStatusEffect::ApplyEffect(Ref<FighterEntity> target,
                                                      const StatusContextPtr& status,
                                                      const OriginPtr& origin) {
  const auto& counted = *_statusStacks.GetStatus(status->Caster());
  Deal(status->Caster(), target,
       DamageByStacks(target, counted, _damagePerStack.Scaled(*origin), _flatDamage.Scaled(*origin)), origin);
  FreezeAndShake(*target);
  if (_removeStatusAfterDamage && target->Statuses) target->Statuses->RemoveStatus(counted);
}

void DealHitBasedOnStatusStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                                   const OriginPtr& origin) {
  const auto& counted = *_statusStacks.GetStatus(status->Caster());
  int damage = DamageByStacks(target, counted, _damagePerStack.Scaled(*origin), _flatDamage.Scaled(*origin));
  bool isCritical = TargetSelectionUtils::CalculateIfCriticalHit(
      origin->SnapshotOrDefaults()[AttributeType::CritChance], 0, target);
  if (_removeStatusAfterDamage && target->Statuses) target->Statuses->RemoveStatus(counted);
  Strike({.Caster = status->Caster(),
          .Target = target,
          .DamagesAmount = damage,
          .IsCriticalHit = isCritical,
          .DamageChannel = _damageChannel,
          .Origin = origin,
          .FxParticleClips = _fxClips});
}

void DealAdditionalDamagesStatusEffect::ApplyEffectWithDamage(Ref<FighterEntity> target,
                                                              const StatusContextPtr& status,
                                                              const OriginPtr& origin, int damageAmount) {
  double percents = _originHitDamagesPercentage.Scaled(*origin);
  if (_multiplyDamageWithStacks) percents *= status->CurrentStacksAmount();
  int amount = Truncated(std::floor(percents * damageAmount / 100));
  for (const auto& hurt : Targets(target, *status))
    if (hurt) Deal(status->Caster(), hurt, amount, origin);
}

std::vector<Ref<FighterEntity>> DealAdditionalDamagesStatusEffect::Targets(
    const Ref<FighterEntity>& target, const StatusContext& status) const {
  switch (_target) {
    case TargetType::Target:
      return {target};
    case TargetType::FightersWithStatusExceptSelf: {
      auto foes = FoesOf(status.CasterIdentity().Team, target);
      std::erase_if(foes, [this](const auto& foe) { return StacksOn(foe, *_status) <= 0; });
      return foes;
    }
  }
  throw ArgumentOutOfRange("_target", _target);
}

void DestroyFighterStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                             const OriginPtr&) {
  if (!target->IsDead()) Managers::Fighters->FighterDied(*target);
}

float HealStatusEffect::Amount(const FighterEntity& target, const StatusContext& status,
                               const EffectsOriginExtraData& origin) const {
  switch (_healType) {
    case HealType::Flat:
      return static_cast<float>(_healingAmount.Scaled(origin));
    case HealType::WithStacks:
      return static_cast<float>(_healingAmount.Scaled(origin) * status.CurrentStacksAmount());
    case HealType::MaxHpPercent:
      return _healingPercent.Scaled(origin) * target.MaxHp();
    case HealType::UpToMaxHpPercent:
      return _healingPercent.Scaled(origin) * target.MaxHp() - target.CurrentHp();
  }
  throw ArgumentOutOfRange("_healType", _healType);
}

void HealStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                   const OriginPtr& origin) {
  if (float amount = Amount(*target, *status, *origin); amount > 0) target->ReceiveHeal(std::ceil(amount));
}

void GainGreyHealthBasedOnHitDamageStatusEffect::ApplyEffectWithDamage(Ref<FighterEntity> target,
                                                                       const StatusContextPtr&,
                                                                       const OriginPtr& origin,
                                                                       int damageAmount) {
  float gain = _amountPerDamage.Scaled(*origin) * static_cast<float>(damageAmount);
  float room = target->MaxHp() * _maxHpAsGreyHealth.Scaled(*origin) -
               target->Attributes.GetCurrentAmount(AttributeType::GreyHp);
  target->Attributes.UpdateCurrentAmount(AttributeType::GetFromBaseEnumValue(_attributeType),
                                         std::min(gain, room));
}

void AddShieldStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&,
                                        const OriginPtr& origin) {
  if (_shieldType != ShieldType::MaxHpPercentage) throw ArgumentOutOfRange("_shieldType", _shieldType);
  float amount = target->MaxHp() * _hpPercentageAsShield.Scaled(*origin) / 100;
  auto given = std::ranges::find(_given, target, &GivenShield::Target);
  if (given == _given.end()) given = _given.insert(given, GivenShield{target, 0});
  auto& attributes = target->Attributes;
  if (_capMaxShield) {
    given->Amount = amount;
    if (amount > attributes.GetCurrentAmount(AttributeType::Shield))
      attributes.SetCurrentAmount(AttributeType::Shield, amount);
  } else {
    given->Amount += amount;
    attributes.UpdateCurrentAmount(AttributeType::Shield, amount);
  }
}

void AddShieldStatusEffect::EndEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) {
  TakeBack();
}

void AddShieldStatusEffect::TakeBack() {
  for (const auto& [target, amount] : std::exchange(_given, {}))
    if (_removeShieldOnStatusEnd && target)
      target->Attributes.UpdateCurrentAmount(AttributeType::Shield, -amount);
}

void AddShieldStatusEffect::ResetEffect() {
  TakeBack();
  StatusEffect::ResetEffect();
}

std::vector<Ref<FighterEntity>> MarkStrikeStatusEffect::OthersInSight(const FighterEntity& target,
                                                                      const StatusContext& status) const {
  Vec2 middle = target.GraphicsCenter(_targetingHeight);
  auto others = TargetSelectionUtils::GetPotentialTargets(
      middle, TargetSelectionUtils::OppositeTeams(status.CasterIdentity().Team), _minDistanceToTarget,
      _maxDistanceToTarget);
  std::erase_if(others, [&](const Ref<FighterEntity>& other) {
    return other.Get() == &target ||
           !TargetSelectionUtils::HasLineOfSight(middle, other->GraphicsCenter(_targetingHeight),
                                                 LineOfSightType::LineOfSight);
  });
  return others;
}

void MarkStrikeStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                         const OriginPtr& origin) {
  if (!target || !target->Statuses) return;
  auto others = OthersInSight(*target, *status);
  const auto& marks = *_markStacks.GetStatus(status->Caster());
  auto count = static_cast<float>(target->Statuses->GetStatusCurrentStacksAmount(marks));
  target->Statuses->RemoveStatus(marks);

  // A copy of all that it needs: the status may be over before the last one lands.
  Strike strike{{.Caster = status->Caster(),
                 .Amount = Truncated(_damagePerStack.Scaled(*origin) * count),
                 .Origin = origin,
                 .DamageType = _damageType,
                 .DamageChannel = _damageChannel,
                 .TriggerBlink = true,
                 .FloatingTextSize = FloatingTextSize::S},
                _damageDelayAfterHitFx,
                _hitFxParticle,
                _damageSound};
  GraphicsHeight height = _particleParameters.Height;
  for (const auto& other : others) {
    auto arrive = [strike, other] { strike.At(other); };
    Managers::Fx->InstantiateTargetedParticle(_particleParameters, &other->GraphicsCenterTransform(height),
                                              target->GraphicsCenter(height), 0, arrive);
  }
  strike.At(target);
}

std::vector<DescriptionToken> MarkStrikeStatusEffect::DescriptionSubTokens(Ref<FighterEntity> fighter) const {
  return _markStacks.GetStatus(fighter)->DescriptionSubTokens(fighter);
}

}  // namespace game
