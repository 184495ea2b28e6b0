#include "game/combat/effects/heal_effects.h"

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HealCombatEffect);
REGISTER_TYPE(AddShieldCombatEffect);
REGISTER_TYPE(TransformGreyHpIntoHpCombatEffect);
REGISTER_TYPE(ApplyHitstunCombatEffect);

void HealCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                             const OriginPtr& origin) {
  if (!Lives(target)) return;
  float amount = _healPercentageOfMaxHp ? target->MaxHp() * MaxHpHealingAmount / 100
                                        : static_cast<float>(HealingAmount.Scaled(*origin));
  switch (_healType) {
    case HealType::Hp:
      Managers::Fighters->Heal(caster, target, static_cast<float>(Truncated(amount)),
                               origin->OriginalApplierContext());
      return;
    case HealType::Shield:
      if (!_overhealShield) amount -= target->Attributes.GetCurrentAmount(AttributeType::Shield);
      if (amount > 0) target->Attributes.UpdateCurrentAmount(AttributeType::Shield, amount);
      return;
  }
  throw ArgumentOutOfRange("_healType", _healType);
}

void AddShieldCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target,
                                  const OriginPtr& origin) {
  if (_shieldType != ShieldType::MaxHpPercentage) throw ArgumentOutOfRange("_shieldType", _shieldType);
  if (!target) return;
  auto& attributes = target->Attributes;
  float amount = target->MaxHp() * _hpPercentageAsShield.Scaled(*origin);
  if (!_capMaxShield)
    attributes.UpdateCurrentAmount(AttributeType::Shield, amount);
  else if (amount > attributes.GetCurrentAmount(AttributeType::Shield))
    attributes.SetCurrentAmount(AttributeType::Shield, amount);
}

void TransformGreyHpIntoHpCombatEffect::Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target,
                                              const OriginPtr& origin) {
  if (!target) return;
  float grey = target->Attributes.GetCurrentAmount(AttributeType::GreyHp);
  int amount = Truncated(_healPercentage.Scaled(*origin) * grey);
  if (amount < 1) return;
  target->Attributes.SetCurrentAmount(AttributeType::GreyHp, 0);
  target->ReceiveHeal(static_cast<float>(amount));
}

void ApplyHitstunCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                     const OriginPtr&) {
  if (!Lives(target) || target->Attributes.GetCurrentAmount(AttributeType::Shield) > 0) return;
  Managers::Fighters->ApplyHitstun(caster, target, HitstunPreset::GetFromBaseEnumValue(_hitstunPreset));
}

}  // namespace game
