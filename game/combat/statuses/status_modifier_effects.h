#pragma once

#include <functional>
#include <vector>

#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_behaviour.h"
#include "game/fighters/attribute_type.h"
#include "game/fighters/feedback/fx_types.h"
#include "game/fighters/fight/damage_types.h"
#include "game/player/run_revive_config.h"

// Effects that change a fighter for as long as the status lasts.

namespace game {

// Takes back exactly what it did, from whomever it did it to; also before it does it again.
class LastingStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void EndEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) override { TakeBack(); }
  void UpdateParameters(StatusCore& currentStatus, int newStacksAmount, int newScalingLevel) override;
  void ResetEffect() override;
  void OnDestroyed() override { TakeBack(); }

 protected:
  using Undo = std::function<void(FighterEntity& target)>;
  // Says how that is undone; nothing when it is to stay.
  virtual Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) = 0;
  virtual bool FollowsStacks() const { return false; }  // changes anew with them
  void TakeBack();

 private:
  struct HeldChange {
    Ref<FighterEntity> Target;
    OriginPtr Origin;
    Undo TakeBack;
  };
  std::vector<HeldChange> _held;
};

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
  enum class ModifierType { Additive = 0, Multiplicative = 1, Replace = 2 };  // the last one for good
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

// Of an enemy's skills.
class ReduceCooldownStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _cooldownMultiplier)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _cooldownMultiplier;
};

// Of every damage while it lasts: what ends the status decides how many that are.
class ReduceNextDamageTakenStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _scaleOnStacks, _damageReduction)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  bool _scaleOnStacks = false;
  float _damageReduction = 0;  // percents
};

// No single blow takes more than the whole health but one.
class PreventDeathStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect)

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
};

// For the player, whoever has the status.
class RegisterReviveStatusEffect : public LastingStatusEffect {
 public:
  AUTHORED(LastingStatusEffect, _reviveConfig, _scaledRegeneratedHealthPercentage)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    StatusCore::CheckThatItOutlivesItsFighter(*this, tell);
  }

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  RunReviveConfig _reviveConfig;
  SelectableScalingInt _scaledRegeneratedHealthPercentage;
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
