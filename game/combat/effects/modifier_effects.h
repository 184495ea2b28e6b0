#pragma once

#include <memory>

#include "game/combat/effects/combat_effect.h"
#include "game/combat/effects/value_scaling.h"
#include "game/core/terms/attribute_type.h"
#include "game/fighters/fight/damage_types.h"
#include "game/fighters/fighter_authorizers.h"

// Effects that change a fighter for as long as their skill lasts.

namespace game {

class GrantedImmunity;

// What it adds to a number of a fighter, it takes away again.
class ModifierCombatEffect : public LastingCombatEffect {
 public:
  AUTHORED(LastingCombatEffect)

 protected:
  virtual void Add(FighterEntity& fighter, float value) const = 0;
  void AddForNow(const Ref<FighterEntity>& fighter, float value);
  void TakeBack(const Ref<FighterEntity>& caster) override;

 private:
  struct Change {
    Ref<FighterEntity> Fighter;
    float Value;
  };
  std::vector<Change> _changes;
};

class ModifyAttributeCombatEffect : public ModifierCombatEffect {
 public:
  enum class ScalingMode { Flat = 0, DistanceWithTarget = 1 };
  enum class ModifierType { Additive = 0, Multiplicative = 1 };
  AUTHORED(ModifierCombatEffect, _attributeToUpdate, _value, _targetType, _scalingMode, _modifierType,
           _multiplierPerDistanceUnit, _defaultDistanceIfNoTarget)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
  void Add(FighterEntity& fighter, float value) const override;

 private:
  AttributeTypeBaseEnum _attributeToUpdate = AttributeTypeBaseEnum::Hp;
  SelectableScalingFloat _value;
  TargetType _targetType = TargetType::Target;  // the caster, or else the target
  ScalingMode _scalingMode = ScalingMode::Flat;
  ModifierType _modifierType = ModifierType::Additive;
  SelectableScalingFloat _multiplierPerDistanceUnit;
  float _defaultDistanceIfNoTarget = 0;

  float ValueFor(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                 const EffectsOriginExtraData& origin) const;
};

class ModifyDamageTakenCombatEffect : public ModifierCombatEffect {
 public:
  AUTHORED(ModifierCombatEffect, _damageTypes, _damageIncreasePercentage)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
  void Add(FighterEntity& fighter, float value) const override;

 private:
  std::vector<DamageType> _damageTypes;
  SelectableScalingFloat _damageIncreasePercentage;
};

// For the caster, whoever the target is.
class GrantImmunitiesCombatEffect : public LastingCombatEffect {
 public:
  AUTHORED(LastingCombatEffect, _immunities, _endCondition, _duration, _scaleDurationWithAttackSpeed)
  GrantImmunitiesCombatEffect() : LastingCombatEffect(EndCondition::Duration) {}

  void OnDisabled() override { _granted.clear(); }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
  bool GiveUp(FighterHarmType immunity);  // one of those that it granted; false when there is none

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
  void TakeBack(const Ref<FighterEntity>&) override { _granted.clear(); }

 private:
  std::vector<FighterHarmType> _immunities;
  SelectableScalingFloat _duration;  // seconds
  bool _scaleDurationWithAttackSpeed = false;

  std::vector<std::shared_ptr<GrantedImmunity>> _granted;
  Routine EndLater(std::weak_ptr<GrantedImmunity> granted, float duration);
};

// Those that its own skill granted, or else some that the caster has from elsewhere.
class RevokeImmunitiesCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _immunities)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  std::vector<FighterHarmType> _immunities;
};

}  // namespace game
