#pragma once

#include "game/combat/effects/status_application_effects.h"
#include "game/combat/statuses/lasting_status_effect.h"

// Statuses that give other statuses, lengthen them, take them away or pass them on.

namespace game {

// Gives stacks of another status.
class StatusGivingEffect : public StatusEffect, public IDescribableSubItem {
 public:
  AUTHORED(StatusEffect, _stackAmount, _overrideDuration, _overrideDurationValue, _statusChannel)

 protected:
  void Give(const StatusPicker& given, const Ref<FighterEntity>& target, const StatusContext& status,
            const OriginPtr& origin) const;

 private:
  SelectableScalingInt _stackAmount{1};
  bool _overrideDuration = false;
  float _overrideDurationValue = 0;  // seconds
  DamageChannel _statusChannel = DamageChannel::BasicDamage;
};

class ApplyStatusStatusEffect : public StatusGivingEffect {
 public:
  AUTHORED(StatusGivingEffect, _statusToApply)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _statusToApply.CheckThatItPicks("_statusToApply", tell);
  }

 private:
  StatusPicker _statusToApply;
};

class ApplyRandomStatusStatusEffect : public StatusGivingEffect {
 public:
  struct WeightedStatus {
    AUTHORED(engine::None, _status, _weight)
    StatusPicker _status;
    SelectableScalingInt _weight{1};
  };
  AUTHORED(StatusGivingEffect, _weightedStatuses, _doNotPickSameTwiceInARow)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void ResetEffect() override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<WeightedStatus> _weightedStatuses;
  bool _doNotPickSameTwiceInARow = false;  // one that has all the weight is picked anyway

  int _lastStatusIndex = -1;
  int PickStatus(const EffectsOriginExtraData& origin) const;  // below 0 when none has any weight
};

class ApplyStacksBasedOnHitDamageStatusEffect : public StatusEffect, public IDescribableSubItem {
 public:
  AUTHORED(StatusEffect, _stackAmountPerDamage, _status, _statusApplyChannel)

  void ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) override {}
  void ApplyEffectWithDamage(Ref<FighterEntity> target, const StatusContextPtr& status,
                             const OriginPtr& origin, int damageAmount) override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _status.CheckThatItPicks("_status", tell);
  }

 private:
  SelectableScalingFloat _stackAmountPerDamage;
  StatusPicker _status;
  DamageChannel _statusApplyChannel = DamageChannel::BasicDamage;
};

// Gives a status to all enemies that come into the run while its own status lasts.
class AddEnemyGlobalStatusStatusEffect : public LastingStatusEffect, public IDescribableSubItem {
 public:
  AUTHORED(LastingStatusEffect, _statusToApply, _stackAmount)

  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _statusToApply.CheckThatItPicks("_statusToApply", tell);
  }

 protected:
  Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) override;
  bool AddsUp() const override { return true; }

 private:
  StatusPicker _statusToApply;
  SelectableScalingInt _stackAmount{1};
};

class ExtendStatusesDurationStatusEffect : public StatusEffect {
 public:
  template <class Visitor>
  void Fields(Visitor& visit) {
    StatusEffect::Fields(visit);
    _extension.Fields(visit);
  }
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr&, const OriginPtr& origin) override {
    _extension.Extend(target, *origin);
  }

 private:
  StatusExtension _extension;
};

// Takes a status away, its own or another, if the target has the right number of stacks of a third.
class StatusRemovingEffect : public StatusEffect {
 public:
  enum class RemoveCondition { None = 0, StacksOfStatus = 1 };
  AUTHORED(StatusEffect, _removeSelf, _statusToRemove, _condition, _statusToCheck, _minStacks, _maxStacks,
           _channel)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  virtual std::optional<int> StacksToRemove(const FighterEntity& target) const = 0;  // none: the whole status

 private:
  bool _removeSelf = false;
  StatusPicker _statusToRemove;
  RemoveCondition _condition = RemoveCondition::None;
  StatusPicker _statusToCheck;
  int _minStacks = 0, _maxStacks = 0;
  DamageChannel _channel = DamageChannel::BasicDamage;

  bool IsFulfilled(const FighterEntity& target, const StatusContext& status) const;
};

class RemoveStatusStatusEffect : public StatusRemovingEffect {
 public:
  AUTHORED(StatusRemovingEffect, _removeStacks, _stackAmount)

 protected:
  std::optional<int> StacksToRemove(const FighterEntity&) const override {
    return _removeStacks ? std::optional(_stackAmount) : std::nullopt;
  }

 private:
  bool _removeStacks = false;
  int _stackAmount = 0;
};

class RemoveStatusesBasedOnMaxHpStatusEffect : public StatusRemovingEffect {
 public:
  AUTHORED(StatusRemovingEffect, _maxHpPercentageAsStacksToRemove)

 protected:
  std::optional<int> StacksToRemove(const FighterEntity& target) const override;

 private:
  float _maxHpPercentageAsStacksToRemove = 0;  // 0.5 is half of the whole health
};

// Sends a copy of its own status, with all stacks, to the foe that is nearest to the caster. The target keeps
// its own.
class TransferStatusStacksStatusEffect : public StatusEffect {
 public:
  enum class TargetType { ClosestTarget = 0 };
  AUTHORED(StatusEffect, _target, _resetStatusDuration, _spawnFx, _particleParameters)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _particleParameters.CheckThatItArrives(tell);
  }

 private:
  TargetType _target = TargetType::ClosestTarget;
  bool _resetStatusDuration = false;
  bool _spawnFx = true;  // isn't read: the particle is always shown
  SpawnParticleParameters _particleParameters;
};

}  // namespace game
