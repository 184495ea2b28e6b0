#pragma once

#include "game/combat/effects/status_application_effects.h"
#include "game/combat/statuses/status_behaviour.h"
#include "game/run/run_manager.h"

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

 private:
  std::vector<WeightedStatus> _weightedStatuses;
  bool _doNotPickSameTwiceInARow = false;  // unless nothing else has any weight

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

 private:
  SelectableScalingFloat _stackAmountPerDamage;
  StatusPicker _status;
  DamageChannel _statusApplyChannel = DamageChannel::BasicDamage;
};

// For all enemies that come later in this run.
class AddEnemyGlobalStatusStatusEffect : public StatusEffect, public IDescribableSubItem {
 public:
  AUTHORED(StatusEffect, _statusToApply, _stackAmount)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void EndEffect(Ref<FighterEntity> target, const StatusContextPtr& status, const OriginPtr& origin) override;
  void ResetEffect() override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;

 private:
  StatusPicker _statusToApply;
  SelectableScalingInt _stackAmount{1};

  std::vector<EnemyGlobalStatusEntry> _appliedStatuses;  // one for each time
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

 protected:
  virtual std::optional<int> StacksToRemove(const FighterEntity& target) const = 0;  // none: all of it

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

// Copies its own status to the next foe. The stacks fly there, and those of the target stay.
class TransferStatusStacksStatusEffect : public StatusEffect {
 public:
  enum class TargetType { ClosestTarget = 0 };
  AUTHORED(StatusEffect, _target, _resetStatusDuration, _spawnFx, _particleParameters)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  TargetType _target = TargetType::ClosestTarget;
  bool _resetStatusDuration = false;
  bool _spawnFx = true;  // content has it, but the particle is always shown
  SpawnParticleParameters _particleParameters;
};

}  // namespace game
