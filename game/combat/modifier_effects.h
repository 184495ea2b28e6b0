/*
 * Declares skill effects that change a fighter's attributes, damage taken or immunities. The two
 * modifying effects keep a list of fighters and values: Apply() gets caster, target and origin,
 * while Revert() gets no arguments and has just that list to go by, and both skill endings lead to
 * it. Granted immunities are held as shared objects, which a skill event or a timed routine ends,
 * depending on the end condition. The revoking effect has no such list and so cannot undo itself.
 */
#pragma once

#include <memory>

#include "game/combat/combat_effect.h"
#include "game/combat/damage_types.h"
#include "game/combat/value_scaling.h"
#include "game/fighters/attribute_type.h"
#include "game/fighters/fighter_authorizers.h"

// Effects that change a fighter for as long as their skill lasts.

namespace game {

// Declared and not defined here: shared_ptr and weak_ptr members are content with an incomplete
// type.
class GrantedImmunity;

// What it changed, it changes back at the end.
class ModifyAttributeCombatEffect : public InstantCombatEffect {
 public:
  enum class ScalingMode { Flat = 0, DistanceWithTarget = 1 };
  enum class ModifierType { Additive = 0, Multiplicative = 1 };
  AUTHORED(InstantCombatEffect, _attributeToUpdate, _value, _targetType, _scalingMode, _modifierType,
           _multiplierPerDistanceUnit, _defaultDistanceIfNoTarget)

  void SkillInterrupted(Ref<FighterEntity>, Ref<FighterEntity>) override { Revert(); }
  void SkillFinished(Ref<FighterEntity>, Ref<FighterEntity>) override { Revert(); }
  // The change is taken back in the two skill callbacks above, so without a skill to end it, it
  // would stay on the fighter.
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    CheckThatASkillEndsIt(tell);
  }

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  AttributeTypeBaseEnum _attributeToUpdate = AttributeTypeBaseEnum::Hp;
  SelectableScalingFloat _value;
  TargetType _targetType = TargetType::Target;  // the caster, or else the target
  ScalingMode _scalingMode = ScalingMode::Flat;
  ModifierType _modifierType = ModifierType::Additive;
  SelectableScalingFloat _multiplierPerDistanceUnit;
  float _defaultDistanceIfNoTarget = 0;

  // Keeps the number along with the fighter, since the authored value can scale and may come out
  // differently by the time the skill ends.
  struct Change {
    Ref<FighterEntity> Fighter;
    float Value;
  };
  std::vector<Change> _changes;

  float ValueFor(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                 const EffectsOriginExtraData& origin) const;
  void Modify(FighterEntity& fighter, float value) const;
  void Revert();
};

// Neither Change nor Raise() names a damage type, so one value stands for the whole of
// _damageTypes. That list has to stay the same between Apply() and Revert().
class ModifyDamageTakenCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _damageTypes, _damageIncreasePercentage)

  void SkillInterrupted(Ref<FighterEntity>, Ref<FighterEntity>) override { Revert(); }
  void SkillFinished(Ref<FighterEntity>, Ref<FighterEntity>) override { Revert(); }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    CheckThatASkillEndsIt(tell);
  }

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  std::vector<DamageType> _damageTypes;
  SelectableScalingFloat _damageIncreasePercentage;

  struct Change {
    Ref<FighterEntity> Fighter;
    float Value;
  };
  std::vector<Change> _changes;

  void Raise(FighterEntity& fighter, float value) const;
  void Revert();
};

// For the caster, whoever the target is.
class GrantImmunitiesCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _immunities, _endCondition, _duration, _scaleDurationWithAttackSpeed)

  void SkillInterrupted(Ref<FighterEntity> caster, Ref<FighterEntity> target) override;
  void SkillAnimationFinished(Ref<FighterEntity> caster, Ref<FighterEntity> target) override;
  void SkillFinished(Ref<FighterEntity> caster, Ref<FighterEntity> target) override;
  void OnDisabled() override { _granted.clear(); }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    // Duration is the one condition that needs no skill callback. There the unscaled value is
    // tested, so 0 is reported and 0.5 is not.
    if (_endCondition != EndCondition::Duration)
      CheckThatASkillEndsIt(tell);
    else if (_duration.Scaled(nullptr) <= 0)
      tell("grants nothing without a duration");
  }
  bool GiveUp(FighterHarmType immunity);  // one of those that it granted; false when there is none

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  std::vector<FighterHarmType> _immunities;
  EndCondition _endCondition = EndCondition::Duration;
  SelectableScalingFloat _duration;  // seconds
  bool _scaleDurationWithAttackSpeed = false;

  // Owns what was granted. The routine below gets a weak pointer, so waiting does not keep an
  // immunity alive after this list has let go of it.
  std::vector<std::shared_ptr<GrantedImmunity>> _granted;
  // Takes its parameters by value because a routine outlives the call that starts it.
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
