#include "game/combat/statuses/status_modifier_effects.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/errors.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/fighters/action_block.h"
#include "game/fighters/enemies/enemy_skills_handler.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/granted_immunity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AddActionBlockerStatusEffect);
REGISTER_TYPE(GrantImmunitiesStatusEffect);
REGISTER_TYPE(AddStatusImmunityStatusEffect);
REGISTER_TYPE(IncreaseDamageTakenBasedOnStacksStatusEffect);
REGISTER_TYPE(IncreaseReceivedCritChanceStatusEffect);
REGISTER_TYPE(IncreaseReceivedCritDamageStatusEffect);
REGISTER_TYPE(ActivateEnrageIndicatorStatusEffect);
REGISTER_TYPE(ActivateGraphicEffectStatusEffect);
REGISTER_TYPE(ModifyAttributeStatusEffect);
REGISTER_TYPE(ModifyDamageTakenStatusEffect);
REGISTER_TYPE(ReduceCooldownStatusEffect);
REGISTER_TYPE(ReduceNextDamageTakenStatusEffect);
REGISTER_TYPE(PreventDeathStatusEffect);
REGISTER_TYPE(SetFighterAnimatorParameterStatusEffect);

namespace {

constexpr float SmallestFactor = 0.01f;  // many stacks slow down, but never to a standstill or backwards

// Raises a number of a fighter, and lowers it again.
template <class Number>
auto Raise(FighterEntity& target, float value, const Number& numberOf) {
  numberOf(target) += value;
  return [=](FighterEntity& fighter) { numberOf(fighter) -= value; };
}

auto AddDamageModifier(FighterEntity& target, Object* owner, std::function<int(int)> modify) {
  target.ModifyDamageReceivedFunctions.push_back({owner, std::move(modify)});
  return [owner = Ref<Object>(owner)](FighterEntity& fighter) {
    std::erase_if(fighter.ModifyDamageReceivedFunctions,
                  [&](const DamageModifier& modifier) { return modifier.Owner == owner; });
  };
}

}  // namespace

LastingStatusEffect::Undo AddActionBlockerStatusEffect::Change(FighterEntity& target, const StatusContextPtr&,
                                                               const OriginPtr&) {
  return LetGoOf(std::make_shared<ActionBlock>(target, _actionBlockers));
}

LastingStatusEffect::Undo GrantImmunitiesStatusEffect::Change(FighterEntity& target, const StatusContextPtr&,
                                                              const OriginPtr&) {
  return LetGoOf(std::make_shared<GrantedImmunity>(target, _immunities));
}

LastingStatusEffect::Undo AddStatusImmunityStatusEffect::Change(FighterEntity& target,
                                                                const StatusContextPtr& status,
                                                                const OriginPtr&) {
  auto immunity = _status.GetStatus(status->Caster());
  target.AddStatusImmunity(immunity);
  return [immunity](FighterEntity& fighter) { fighter.RemoveStatusImmunity(immunity); };
}

float& IncreaseDamageTakenBasedOnStacksStatusEffect::ChangedMultiplier(FighterEntity& fighter) const {
  switch (_damageType) {
    case DamageType::Physical:
      return fighter.PhysicalDamageReceivedMultiplier;
    case DamageType::Magical:
      return _filterDamageOnSchool ? fighter.SchoolAdditionalMagicalDamageReceived[_magicDamageSchool]
                                   : fighter.MagicalDamageReceivedMultiplier;
  }
  throw ArgumentOutOfRange("_damageType", _damageType);
}

LastingStatusEffect::Undo IncreaseDamageTakenBasedOnStacksStatusEffect::Change(FighterEntity& target,
                                                                               const StatusContextPtr& status,
                                                                               const OriginPtr&) {
  auto stacks = static_cast<float>(status->CurrentStacksAmount());
  return Raise(target, _damageIncreasePerStack * stacks / 100,
               [this](FighterEntity& fighter) -> float& { return ChangedMultiplier(fighter); });
}

LastingStatusEffect::Undo IncreaseReceivedCritChanceStatusEffect::Change(FighterEntity& target,
                                                                         const StatusContextPtr& status,
                                                                         const OriginPtr&) {
  auto stacks = static_cast<float>(status->CurrentStacksAmount());
  return Raise(target, _additionalCritReceivedChanceValuePerStack * stacks,
               [](FighterEntity& fighter) -> float& { return fighter.AdditionalReceivedCritChance; });
}

LastingStatusEffect::Undo IncreaseReceivedCritDamageStatusEffect::Change(FighterEntity& target,
                                                                         const StatusContextPtr& status,
                                                                         const OriginPtr&) {
  auto stacks = static_cast<float>(status->CurrentStacksAmount());
  return Raise(target, _additionalCritReceivedDamageValuePerStack * stacks,
               [](FighterEntity& fighter) -> float& { return fighter.AdditionalReceivedCritDamage; });
}

LastingStatusEffect::Undo ActivateEnrageIndicatorStatusEffect::Change(FighterEntity& target,
                                                                      const StatusContextPtr&,
                                                                      const OriginPtr&) {
  if (target.HpBar) target.HpBar->ToggleEnrageIndicator(true);
  return [](FighterEntity& fighter) {
    if (fighter.HpBar) fighter.HpBar->ToggleEnrageIndicator(false);
  };
}

LastingStatusEffect::Undo ActivateGraphicEffectStatusEffect::Change(FighterEntity& target,
                                                                    const StatusContextPtr&,
                                                                    const OriginPtr&) {
  if (!target.Animations) return {};
  target.Animations->HoldEffect(_effect, _applyOnWeapon);
  return [this](FighterEntity& fighter) {
    if (fighter.Animations) fighter.Animations->LetGoOfEffect(_effect);
  };
}

// Whoever gets more maximum health is healed by the difference. A refresh takes the bonus back and gives it
// anew: that must not heal a second time.
void ModifyAttributeStatusEffect::ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                                              const OriginPtr& origin) {
  const auto& attribute = AttributeType::GetFromBaseEnumValue(_attribute);
  auto& attributes = target->Attributes;
  float maximum = attributes[attribute], amount = attributes.GetCurrentAmount(attribute);
  LastingStatusEffect::ApplyEffect(target, status, origin);
  if (_modifierType != ModifierType::Replace)
    attributes.SetCurrentAmount(attribute, amount + std::max(0.f, attributes[attribute] - maximum));
}

LastingStatusEffect::Undo ModifyAttributeStatusEffect::Change(FighterEntity& target,
                                                              const StatusContextPtr& status,
                                                              const OriginPtr&) {
  const auto& attribute = AttributeType::GetFromBaseEnumValue(_attribute);
  float value = _value.Scaled(status->ScalingLevel(), status.get());
  float stacks = _scaleWithStacksAmount ? static_cast<float>(status->CurrentStacksAmount()) : 1;
  switch (_modifierType) {
    case ModifierType::Additive:
      target.Attributes.AddToAdditiveModifiers(attribute, value * stacks, ModifierLifetime::Temporary);
      return [&attribute, added = value * stacks](FighterEntity& fighter) {
        fighter.Attributes.AddToAdditiveModifiers(attribute, -added, ModifierLifetime::Temporary);
      };
    case ModifierType::Multiplicative: {
      float factor = std::max((value - 1) * stacks + 1, SmallestFactor);
      target.Attributes.AddToMultiplicativeModifiers(attribute, factor, ModifierLifetime::Temporary);
      return [&attribute, factor](FighterEntity& fighter) {
        fighter.Attributes.AddToMultiplicativeModifiers(attribute, -factor, ModifierLifetime::Temporary);
      };
    }
    case ModifierType::Replace:
      if (_scaleWithStacksAmount) break;
      target.Attributes.OverrideAttributeValue(attribute, value);
      return {};
  }
  throw ArgumentOutOfRange("_modifierType", _modifierType);
}

LastingStatusEffect::Undo ModifyDamageTakenStatusEffect::Change(FighterEntity& target,
                                                                const StatusContextPtr&,
                                                                const OriginPtr& origin) {
  float value = _damageModifierPercentage.Scaled(*origin) / 100;
  auto add = [this](FighterEntity& fighter, float added) {
    if (Contains(_damageTypes, DamageType::Magical)) fighter.MagicalDamageReceivedMultiplier += added;
    if (Contains(_damageTypes, DamageType::Physical)) fighter.PhysicalDamageReceivedMultiplier += added;
  };
  add(target, value);
  return [=](FighterEntity& fighter) { add(fighter, -value); };
}

LastingStatusEffect::Undo ReduceCooldownStatusEffect::Change(FighterEntity& target, const StatusContextPtr&,
                                                             const OriginPtr& origin) {
  Ref<EnemySkillsHandler> skills = target.Find<EnemySkillsHandler>();
  float factor = _cooldownMultiplier.Scaled(*origin);
  if (!skills || factor == 0) return {};
  skills->CooldownReduction *= factor;
  return [=](FighterEntity&) {
    if (skills) skills->CooldownReduction /= factor;
  };
}

LastingStatusEffect::Undo ReduceNextDamageTakenStatusEffect::Change(FighterEntity& target,
                                                                    const StatusContextPtr& status,
                                                                    const OriginPtr&) {
  return AddDamageModifier(target, this, [this, status](int damage) {
    float reduction = _damageReduction;
    if (_scaleOnStacks) reduction *= static_cast<float>(status->CurrentStacksAmount());
    return RoundHalfEven(std::max(0.f, 100 - reduction) * static_cast<float>(damage) / 100);
  });
}

LastingStatusEffect::Undo PreventDeathStatusEffect::Change(FighterEntity& target, const StatusContextPtr&,
                                                           const OriginPtr&) {
  return AddDamageModifier(target, this, [fighter = Ref<FighterEntity>(&target)](int damage) {
    float health = fighter->MaxHp();
    return health < static_cast<float>(damage) ? static_cast<int>(std::floor(health - 1)) : damage;
  });
}

LastingStatusEffect::Undo SetFighterAnimatorParameterStatusEffect::Change(FighterEntity& target,
                                                                          const StatusContextPtr&,
                                                                          const OriginPtr&) {
  if (target.Animations) target.Animations->SetAnimatorParameter(_parameterName, _parameterValueOnApply);
  return [this](FighterEntity& fighter) {
    if (fighter.Animations) fighter.Animations->SetAnimatorParameter(_parameterName, _parameterValueOnRemove);
  };
}

void SetFighterAnimatorParameterStatusEffect::UpdateParameters(StatusCore&, int newStacksAmount, int) {
  if (newStacksAmount <= 0) TakeBack();
}

}  // namespace game
