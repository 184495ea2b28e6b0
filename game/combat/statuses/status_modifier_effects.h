#pragma once

#include <string>
#include <vector>

#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/lasting_status_effect.h"
#include "game/core/terms/attribute_type.h"
#include "game/fighters/feedback/fx_types.h"
#include "game/fighters/fight/damage_types.h"

// Effects that change a fighter for as long as the status lasts.

namespace game {

class AddActionBlockerStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _actionBlockers)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  std::vector<FighterActionType> _actionBlockers;
};

class GrantImmunitiesStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _immunities)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  std::vector<FighterHarmType> _immunities;
};

class AddStatusImmunityStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _status)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _status.CheckThatItPicks("_status", tell);
  }

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  StatusPicker _status;
};

class IncreaseDamageTakenBasedOnStacksStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _damageIncreasePerStack, _damageType, _filterDamageOnSchool,
           _magicDamageSchool)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
  bool FollowsStacks() const override { return true; }

 private:
  float _damageIncreasePerStack = 0;  // percents
  DamageType _damageType = DamageType::Magical;
  bool _filterDamageOnSchool = false;
  School _magicDamageSchool = School::None;

  float& ChangedMultiplier(FighterEntity& fighter) const;
};

class IncreaseReceivedCritChanceStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _additionalCritReceivedChanceValuePerStack)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
  bool FollowsStacks() const override { return true; }

 private:
  float _additionalCritReceivedChanceValuePerStack = 0;
};

class IncreaseReceivedCritDamageStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _additionalCritReceivedDamageValuePerStack)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
  bool FollowsStacks() const override { return true; }

 private:
  float _additionalCritReceivedDamageValuePerStack = 0;
};

class ActivateEnrageIndicatorStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
};

class ActivateGraphicEffectStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _effect, _applyOnWeapon)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  GraphicEffectType _effect = GraphicEffectType::DamageTaken;
  bool _applyOnWeapon = false;
};

class ModifyAttributeStatusEffect : public LastingStatusEffect {
 public:
  enum class ModifierType {
    Additive = 0,
    Multiplicative = 1,
    Replace = 2  // stays after the status has ended
  };
  AUTHORED(LastingStatusEffect, _scaleWithStacksAmount, _attribute, _value, _modifierType)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
  bool FollowsStacks() const override { return _modifierType != ModifierType::Replace; }

 private:
  bool _scaleWithStacksAmount = false;
  AttributeTypeBaseEnum _attribute = AttributeTypeBaseEnum::Hp;
  SelectableScalingFloat _value;
  ModifierType _modifierType = ModifierType::Additive;
};

class ModifyDamageTakenStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _damageTypes, _damageModifierPercentage)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  std::vector<DamageType> _damageTypes;
  SelectableScalingFloat _damageModifierPercentage;
};

// Lets an enemy use its skills more often. Nothing happens to the player.
class ReduceCooldownStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _cooldownMultiplier)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _cooldownMultiplier;
};

// Lowers all damage that the target takes. To count blows, a behaviour has to end the status.
class ReduceNextDamageTakenStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _scaleOnStacks, _damageReduction)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  bool _scaleOnStacks = false;
  float _damageReduction = 0;  // percents
};

// A blow worth more than the whole health leaves 1. One worth exactly that doesn't.
class PreventDeathStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
};

class SetFighterAnimatorParameterStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _parameterName, _parameterValueOnApply, _parameterValueOnRemove)

  void UpdateParameters(StatusCore& currentStatus, int newStacksAmount, int newScalingLevel) override;

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  std::string _parameterName;
  float _parameterValueOnApply = 1, _parameterValueOnRemove = 0;
};

}  // namespace game
