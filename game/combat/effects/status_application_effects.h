#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/texts/describable.h"
#include "game/fighters/feedback/fx_types.h"
#include "game/fighters/fight/damage_types.h"

// Effects that give statuses, lengthen them, or take them away.

namespace game {

class ApplyStatusesCombatEffect : public LastingCombatEffect, public IDescribableSubItem {
 public:
  AUTHORED(LastingCombatEffect, _statuses, _endCondition, _stackAmount, _targetType, _overrideStatusDuration,
           _statusDuration)
  ApplyStatusesCombatEffect() : LastingCombatEffect(EndCondition::Duration) {}

  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
  void TakeBack(const Ref<FighterEntity>& caster) override;

 private:
  std::vector<StatusPicker> _statuses;
  SelectableScalingInt _stackAmount{1};
  EffectTargetType _targetType = EffectTargetType::Target;
  bool _overrideStatusDuration = false;
  SelectableScalingInt _statusDuration;  // seconds

  struct Given {
    Ref<FighterEntity> Receiver;
    Ref<StatusCore> Status;  // as it was picked then: another passive may pick another one
  };
  std::vector<Given> _given;  // what it has to take back
};

// Goes by how many stacks of another status the target has.
class ApplyStatusBasedOnStacksCombatEffect : public InstantCombatEffect {
 public:
  enum class StackApplicationType { ApplyStacksPerStack = 0, ApplyFixedStacks = 1 };
  AUTHORED(InstantCombatEffect, _statusToApply, _statusToCheckStacks, _stackApplicationType,
           _minimumStacksCondition, _stacksToApplyPerStack, _fixedStackToApply)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  StatusPicker _statusToApply, _statusToCheckStacks;
  StackApplicationType _stackApplicationType = StackApplicationType::ApplyStacksPerStack;
  SelectableScalingInt _minimumStacksCondition;  // at least 1
  SelectableScalingFloat _stacksToApplyPerStack;
  SelectableScalingInt _fixedStackToApply;
};

// Goes by what the hit dealt that triggered it.
class ApplyStatusStacksBasedOnHitDamageCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _stackAmountPerDamage, _status)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _stackAmountPerDamage;
  StatusPicker _status;
};

// Lets the statuses of a fighter last longer.
class StatusExtension {
 public:
  enum class ExtendDurationType { Percentage = 0, Flat = 1 };
  AUTHORED(engine::None, _extendDurationType, _additionalDurationPercentage, _additionalDurationFlat,
           _extendSpecificStatus, _filteredStatus)

  void Extend(const Ref<FighterEntity>& target, const EffectsOriginExtraData& origin) const;

 private:
  ExtendDurationType _extendDurationType = ExtendDurationType::Percentage;
  float _additionalDurationPercentage = 10;
  float _additionalDurationFlat = 1;   // seconds
  bool _extendSpecificStatus = false;  // else all that can last longer
  StatusPicker _filteredStatus;
};

class ExtendStatusesDurationCombatEffect : public InstantCombatEffect {
 public:
  template <class Visitor>
  void Fields(Visitor& visit) {
    InstantCombatEffect::Fields(visit);
    _extension.Fields(visit);
  }

 protected:
  void Apply(const Ref<FighterEntity>&, const Ref<FighterEntity>& target, const OriginPtr& origin) override {
    _extension.Extend(target, *origin);
  }

 private:
  StatusExtension _extension;
};

// Takes statuses away, or some of their stacks, which may fly on and become stacks of another status.
class RemoveStatusesCombatEffect : public InstantCombatEffect {
 public:
  enum class StackRemovalType { Flat = 0, Multiplicative = 1 };
  AUTHORED(InstantCombatEffect, _statusesToRemove, _targetType, _removeStacks, _stackRemovalType,
           _maxStacksToRemove, _stacksMultiplier, _applyStacksOnRemovalWithTargetedParticle, _stackToApply,
           _stackAmountToApplyPerRemovedStack, _stacksToApplyTarget, _particleParameters, _channel)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (_applyStacksOnRemovalWithTargetedParticle) _particleParameters.CheckThatItArrives(tell);
  }

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  std::vector<StatusPicker> _statusesToRemove;
  EffectTargetType _targetType = EffectTargetType::Target;
  bool _removeStacks = false;
  StackRemovalType _stackRemovalType = StackRemovalType::Flat;
  int _maxStacksToRemove = 0;
  SelectableScalingFloat _stacksMultiplier;  // the part that stays
  bool _applyStacksOnRemovalWithTargetedParticle = false;
  StatusPicker _stackToApply;
  int _stackAmountToApplyPerRemovedStack = 0;
  EffectTargetType _stacksToApplyTarget = EffectTargetType::Caster;
  SpawnParticleParameters _particleParameters;
  DamageChannel _channel = DamageChannel::BasicDamage;

  int StacksToRemove(int current, const EffectsOriginExtraData& origin) const;
};

}  // namespace game
