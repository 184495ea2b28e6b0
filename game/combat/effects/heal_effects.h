#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/effects/value_scaling.h"
#include "game/fighters/feedback/hit_reactions.h"

// Effects that heal, shield or stun.

namespace game {

// Restores health, or tops up the shield.
class HealCombatEffect : public InstantCombatEffect {
 public:
  enum class HealType { Hp = 0, Shield = 1 };
  AUTHORED(InstantCombatEffect, _healType, _healPercentageOfMaxHp, HealingAmount, MaxHpHealingAmount,
           _overhealShield)

  SelectableScalingInt HealingAmount;
  float MaxHpHealingAmount = 0;  // percents

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  HealType _healType = HealType::Hp;
  bool _healPercentageOfMaxHp = false;
  bool _overhealShield = false;  // adds to the shield that is there
};

// Gives a part of the whole health as a shield.
class AddShieldCombatEffect : public InstantCombatEffect {
 public:
  enum class ShieldType { MaxHpPercentage = 0 };
  AUTHORED(InstantCombatEffect, _shieldType, _hpPercentageAsShield, _capMaxShield, _removeShieldOnEffectEnd)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  ShieldType _shieldType = ShieldType::MaxHpPercentage;
  SelectableScalingFloat _hpPercentageAsShield;  // 0.25 is a quarter
  bool _capMaxShield = false;                    // raises the shield to that, and no further
  bool _removeShieldOnEffectEnd = false;         // content has it, but the shield always stays
};

class TransformGreyHpIntoHpCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _healPercentage)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _healPercentage;  // as a fraction; the rest is lost
};

// Only without a shield.
class ApplyHitstunCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _hitstunPreset)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  HitstunPresetBaseEnum _hitstunPreset = HitstunPresetBaseEnum::NoHitstun;
};

}  // namespace game
