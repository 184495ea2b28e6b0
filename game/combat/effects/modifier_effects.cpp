#include "game/combat/effects/modifier_effects.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/fighters/granted_immunity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ModifyAttributeCombatEffect);
REGISTER_TYPE(ModifyDamageTakenCombatEffect);
REGISTER_TYPE(GrantImmunitiesCombatEffect);
REGISTER_TYPE(RevokeImmunitiesCombatEffect);

void ModifierCombatEffect::AddForNow(const Ref<FighterEntity>& fighter, float value) {
  Add(*fighter, value);
  _changes.push_back({fighter, value});
}

void ModifierCombatEffect::TakeBack(const Ref<FighterEntity>&) {
  for (const auto& [fighter, value] : std::exchange(_changes, {}))
    if (fighter) Add(*fighter, -value);
}

float ModifyAttributeCombatEffect::ValueFor(const Ref<FighterEntity>& caster,
                                            const Ref<FighterEntity>& target,
                                            const EffectsOriginExtraData& origin) const {
  float value = _value.Scaled(origin);
  if (_scalingMode == ScalingMode::Flat) return value;
  float distance = caster && target ? Distance(caster->Owner().Position(), target->Owner().Position())
                                    : _defaultDistanceIfNoTarget;
  return value * _multiplierPerDistanceUnit.Scaled(origin) * distance;
}

void ModifyAttributeCombatEffect::Add(FighterEntity& fighter, float value) const {
  const auto& attribute = AttributeType::GetFromBaseEnumValue(_attributeToUpdate);
  switch (_modifierType) {
    case ModifierType::Additive:
      return fighter.Attributes.AddToAdditiveModifiers(attribute, value, ModifierLifetime::Temporary);
    case ModifierType::Multiplicative:
      return fighter.Attributes.AddToMultiplicativeModifiers(attribute, value, ModifierLifetime::Temporary);
  }
  throw ArgumentOutOfRange("_modifierType", _modifierType);
}

void ModifyAttributeCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                        const OriginPtr& origin) {
  const auto& changed = _targetType == TargetType::Caster ? caster : target;
  if (Lives(changed)) AddForNow(changed, ValueFor(caster, target, *origin));
}

void ModifyDamageTakenCombatEffect::Add(FighterEntity& fighter, float value) const {
  for (auto type : _damageTypes)
    (type == DamageType::Physical ? fighter.PhysicalDamageReceivedMultiplier
                                  : fighter.MagicalDamageReceivedMultiplier) += value;
}

void ModifyDamageTakenCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target,
                                          const OriginPtr& origin) {
  if (Lives(target)) AddForNow(target, _damageIncreasePercentage.Scaled(*origin) / 100);
}

void GrantImmunitiesCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>&,
                                        const OriginPtr& origin) {
  if (!caster) return;
  _granted.push_back(std::make_shared<GrantedImmunity>(*caster, _immunities));
  if (_endCondition == EndCondition::Duration)
    StartRoutine(EndLater(
        _granted.back(),
        _duration.Scaled(*origin) / (_scaleDurationWithAttackSpeed ? origin->AttackSpeedFactor() : 1)));
}

Routine GrantImmunitiesCombatEffect::EndLater(std::weak_ptr<GrantedImmunity> granted, float duration) {
  co_await Seconds(duration);
  std::erase(_granted, granted.lock());
}

void GrantImmunitiesCombatEffect::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  LastingCombatEffect::FindMistakes(tell);
  if (_endCondition == EndCondition::Duration && _duration.Scaled(nullptr) <= 0)
    tell("grants nothing without a duration");
}

bool GrantImmunitiesCombatEffect::GiveUp(FighterHarmType immunity) {
  return std::ranges::any_of(_granted, [=](const auto& granted) { return granted->GiveUp(immunity); });
}

// What the skill granted must not be revoked again at its end: that would be somebody else's.
void RevokeImmunitiesCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>&,
                                         const OriginPtr&) {
  if (!caster) return;
  auto* skill = Owner().FindInParents<SkillCore>();
  auto grants = (skill ? skill->Owner() : Owner()).FindAll<GrantImmunitiesCombatEffect>();
  for (auto immunity : _immunities)
    if (std::ranges::none_of(grants, [=](auto* grant) { return grant->GiveUp(immunity); }))
      caster->HarmAuthorizer.RevokeHarmImmunity(immunity);
}

}  // namespace game
