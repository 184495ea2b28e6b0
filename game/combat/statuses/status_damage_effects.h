#pragma once

#include "game/combat/effects/damage_effects.h"
#include "game/combat/statuses/status_effect.h"
#include "game/core/texts/describable.h"
#include "game/fighters/feedback/fx_types.h"

// Statuses that hurt, heal or shield. The damage is dealt by whoever applied the status.

namespace game {

using DirectDamageStatusEffect = DirectDamageEffect<StatusEffect>;

// Deals its damage for each stack.
class DealDamageStatusEffect : public DirectDamageStatusEffect {
 public:
  AUTHORED(DirectDamageStatusEffect, _damageAmount)
  DealDamageStatusEffect() { _triggerBlink = false; }

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _damageAmount;
};

// Its damage grows with the target's stacks of another status.
class DealDamageBasedOnStatusStatusEffect : public DirectDamageStatusEffect {
 public:
  AUTHORED(DirectDamageStatusEffect, _statusStacks, _flatDamage, _damagePerStack, _removeStatusAfterDamage)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _statusStacks.CheckThatItPicks("_statusStacks", tell);
  }

 private:
  StatusPicker _statusStacks;
  SelectableScalingInt _flatDamage;
  SelectableScalingFloat _damagePerStack;
  bool _removeStatusAfterDamage = false;
};

// The same, but as a hit: it can be critical, throw back and stun.
class DealHitBasedOnStatusStatusEffect : public HitEffect<StatusEffect> {
 public:
  AUTHORED(HitEffect<StatusEffect>, _statusStacks, _flatDamage, _damagePerStack, _removeStatusAfterDamage,
           _damageChannel, _fxClips)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _statusStacks.CheckThatItPicks("_statusStacks", tell);
  }

 private:
  StatusPicker _statusStacks;
  SelectableScalingInt _flatDamage;
  SelectableScalingFloat _damagePerStack;
  bool _removeStatusAfterDamage = false;  // it is gone before the hit lands
  DamageChannel _damageChannel = DamageChannel::BasicDamage;
  std::vector<Ref<engine::AnimationClip>> _fxClips;
};

// Deals a part of the damage that triggered its status.
class DealAdditionalDamagesStatusEffect : public DirectDamageStatusEffect {
 public:
  enum class TargetType { Target = 0, FightersWithStatusExceptSelf = 1 };
  AUTHORED(DirectDamageStatusEffect, _multiplyDamageWithStacks, _originHitDamagesPercentage, _target, _status)
  DealAdditionalDamagesStatusEffect() { _triggerBlink = false; }

  void ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) override {}
  void ApplyEffectWithDamage(Ref<FighterEntity> target, const StatusContextPtr& status,
                             const OriginPtr& origin, int damageAmount) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (_target == TargetType::FightersWithStatusExceptSelf && !_status) tell("_status names no status");
  }

 private:
  bool _multiplyDamageWithStacks = false;
  SelectableScalingFloat _originHitDamagesPercentage;
  TargetType _target = TargetType::Target;
  Ref<StatusCore> _status;

  std::vector<Ref<FighterEntity>> Targets(const Ref<FighterEntity>& target,
                                          const StatusContext& status) const;
};

class DestroyFighterStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
};

class HealStatusEffect : public StatusEffect {
 public:
  enum class HealType { Flat = 0, WithStacks = 1, MaxHpPercent = 2, UpToMaxHpPercent = 3 };
  AUTHORED(StatusEffect, _healType, _healingAmount, _healingPercent)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  HealType _healType = HealType::Flat;
  SelectableScalingInt _healingAmount;
  SelectableScalingFloat _healingPercent;  // 0.2 is a fifth of the whole health

  float Amount(const FighterEntity& target, const StatusContext& status,
               const EffectsOriginExtraData& origin) const;
};

// Gives a part of the damage that triggered its status as grey health, up to a part of the whole health.
class GainGreyHealthBasedOnHitDamageStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _attributeType, _amountPerDamage, _maxHpAsGreyHealth)

  void ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) override {}
  void ApplyEffectWithDamage(Ref<FighterEntity> target, const StatusContextPtr& status,
                             const OriginPtr& origin, int damageAmount) override;

 private:
  AttributeTypeBaseEnum _attributeType = AttributeTypeBaseEnum::GreyHp;
  SelectableScalingFloat _amountPerDamage, _maxHpAsGreyHealth;
};

class AddShieldStatusEffect : public StatusEffect {
 public:
  enum class ShieldType { MaxHpPercentage = 0 };
  AUTHORED(StatusEffect, _shieldType, _hpPercentageAsShield, _capMaxShield, _removeShieldOnStatusEnd)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void EndEffect(Ref<FighterEntity> target, const StatusContextPtr& status, const OriginPtr& origin) override;
  void ResetEffect() override;
  void OnDestroyed() override { TakeBack(); }

 private:
  ShieldType _shieldType = ShieldType::MaxHpPercentage;
  SelectableScalingFloat _hpPercentageAsShield;
  bool _capMaxShield = false;             // raises the shield to that amount, and not above it
  bool _removeShieldOnStatusEnd = false;  // with the cap the whole amount, also if there was a shield before

  struct GivenShield {
    Ref<FighterEntity> Target;
    float Amount;
  };
  std::vector<GivenShield> _given;  // one for each fighter
  void TakeBack();
};

// Uses up the marks on its target, and strikes the target and all foes of the caster in its sight.
class MarkStrikeStatusEffect : public StatusEffect, public IDescribableSubItem {
 public:
  AUTHORED(StatusEffect, _damagePerStack, _damageDelayAfterHitFx, _particleParameters, _hitFxParticle,
           _markStacks, _minDistanceToTarget, _maxDistanceToTarget, _targetingHeight, _damageType,
           _damageChannel, _damageSound)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  std::vector<DescriptionToken> DescriptionSubTokens(Ref<FighterEntity> fighter) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _markStacks.CheckThatItPicks("_markStacks", tell);
    _particleParameters.CheckThatItArrives(tell);
  }

 private:
  SelectableScalingFloat _damagePerStack;
  float _damageDelayAfterHitFx = 0.4f;  // seconds
  SpawnParticleParameters _particleParameters;
  Ref<engine::AnimationClip> _hitFxParticle;
  StatusPicker _markStacks;
  float _minDistanceToTarget = 0, _maxDistanceToTarget = 0;
  GraphicsHeight _targetingHeight = GraphicsHeight::Feet;
  DamageType _damageType = DamageType::Magical;
  DamageChannel _damageChannel = DamageChannel::BasicDamage;
  Ref<engine::SoundEvent> _damageSound;

  std::vector<Ref<FighterEntity>> OthersInSight(const FighterEntity& target,
                                                const StatusContext& status) const;
};

}  // namespace game
