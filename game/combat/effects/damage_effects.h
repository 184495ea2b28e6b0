#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fight/target_selection.h"

// Effects that hurt. A hit lands with everything that a blow does to its target; the others deal direct
// damage, which throws its own dice.

namespace game {

// What all that strikes has, whether a skill or a status does it.
template <class Effect>
class HitEffect : public Effect {
 public:
  AUTHORED(Effect, _damageType, _hitstunPreset, _knockbackConfig, _onHitSound, _rotateOnHitParticles,
           _screenShakeOnHit, _freezeFrameOnHit, _floatingTextSize, _triggerBlink)

 protected:
  void Strike(HitDescription hit) const;  // whose other fields are given

 private:
  DamageType _damageType = DamageType::Magical;
  HitstunPresetBaseEnum _hitstunPreset = HitstunPresetBaseEnum::NoHitstun;
  KnockbackConfig _knockbackConfig;
  Ref<engine::SoundEvent> _onHitSound;
  bool _rotateOnHitParticles = false;
  ScreenShakeType _screenShakeOnHit = ScreenShakeType::None;
  bool _freezeFrameOnHit = false;
  FloatingTextSize _floatingTextSize = FloatingTextSize::S;
  bool _triggerBlink = true;
};

class DealHitCombatEffect : public HitEffect<InstantCombatEffect> {
 public:
  enum class Condition {
    None = 0,
    ValidTargets = 1,
    SplitDamageAmongAllFightersWithStatus = 2,  // whoever the target is
    MultiplyByStatusStacks = 3
  };

  AUTHORED(HitEffect<InstantCombatEffect>, _baseExtraCritRate, _damagesAmount, _condition, _validTargets,
           _statusToCheck, _removeStatusAfterDamage, _statusStacksTarget, _statusStacksToCheck,
           _statusStacksMultiplier, _onHitParticleClips)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingInt _baseExtraCritRate;  // percents
  SelectableScalingInt _damagesAmount;
  Condition _condition = Condition::None;
  ValidTargetsType _validTargets = ValidTargetsType::SameTeam;
  StatusPicker _statusToCheck;
  bool _removeStatusAfterDamage = false;
  EffectTargetType _statusStacksTarget = EffectTargetType::Caster;
  StatusPicker _statusStacksToCheck;
  SelectableScalingFloat _statusStacksMultiplier;
  std::vector<Ref<engine::AnimationClip>> _onHitParticleClips;

  // Who is struck, and how hard.
  struct Blow {
    std::vector<Ref<FighterEntity>> Targets;
    int Damage;
  };
  Blow ComputeBlow(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                   const EffectsOriginExtraData& origin) const;
};

// What all that deals direct damage has, whether a skill or a status does it.
template <class Effect>
class DirectDamageEffect : public Effect {
 public:
  AUTHORED(Effect, _damageType, _hitstunPreset, _onHitSound, _fxClips, _floatingTextSize, _triggerBlink,
           _screenShake, _freezeFrame, _canCrit, _criticalStikeBonusDamageMult, _criticalStikeBonusChance,
           _damageChannel)

 protected:
  void Deal(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target, int amount,
            const OriginPtr& origin) const;
  void FreezeAndShake(const FighterEntity& target) const;
  DamageChannel Channel() const { return _damageChannel; }

  bool _triggerBlink = true;

 private:
  DamageType _damageType = DamageType::Magical;
  HitstunPresetBaseEnum _hitstunPreset = HitstunPresetBaseEnum::NoHitstun;
  Ref<engine::SoundEvent> _onHitSound;
  std::vector<Ref<engine::AnimationClip>> _fxClips;
  FloatingTextSize _floatingTextSize = FloatingTextSize::S;
  ScreenShakeType _screenShake = ScreenShakeType::None;
  bool _freezeFrame = false;
  bool _canCrit = false;
  float _criticalStikeBonusDamageMult = 0;  // added to 1
  float _criticalStikeBonusChance = 0;      // percents
  DamageChannel _damageChannel = DamageChannel::BasicDamage;
};
using DirectDamageCombatEffect = DirectDamageEffect<InstantCombatEffect>;

// Can be kept for those who have little health left, and knows what the hit dealt that triggered it.
class FollowingDamageCombatEffect : public DirectDamageCombatEffect {
 public:
  enum class Condition { None = 0, MaxHpPercentage = 1 };
  AUTHORED(DirectDamageCombatEffect, _condition, _maxHpPercentage, _originHitDamagesPercentage)

 protected:
  bool IsMeant(const Ref<FighterEntity>& target, const EffectsOriginExtraData& origin) const;
  double PartOfHit(const EffectsOriginExtraData& origin) const;  // nothing without a hit

 private:
  Condition _condition = Condition::None;
  SelectableScalingFloat _maxHpPercentage;
  SelectableScalingFloat _originHitDamagesPercentage;
};

// Deals its amount, and on a hit also a part of what that dealt.
class DealDamageCombatEffect : public FollowingDamageCombatEffect {
 public:
  AUTHORED(FollowingDamageCombatEffect, _damageAmount, _dealsAdditionalDamage)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingInt _damageAmount;
  bool _dealsAdditionalDamage = false;
};

// Deals only a part of what the hit dealt.
class DealAdditionalDamagesCombatEffect : public FollowingDamageCombatEffect {
 public:
  AUTHORED(FollowingDamageCombatEffect)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
};

class DealDamageBasedOnGenericParameterCombatEffect : public DirectDamageCombatEffect {
 public:
  AUTHORED(DirectDamageCombatEffect, _flatDamage, _genericParameterMultiplierValue)
  DealDamageBasedOnGenericParameterCombatEffect() { _triggerBlink = false; }

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingInt _flatDamage;
  SelectableScalingFloat _genericParameterMultiplierValue;
};

class DealDamageBasedOnStatusCombatEffect : public DirectDamageCombatEffect {
 public:
  AUTHORED(DirectDamageCombatEffect, _status, _flatDamage, _damagePerStack, _removeStacksAfterDamage,
           _maxStacksToTakeIntoAccount, _statusTarget, _bonusDamagePercentagePerStack)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  StatusPicker _status;
  SelectableScalingInt _flatDamage;
  SelectableScalingFloat _damagePerStack;
  bool _removeStacksAfterDamage = false;
  SelectableScalingInt _maxStacksToTakeIntoAccount;
  TargetType _statusTarget = TargetType::Target;  // whose stacks; the damage is the target's
  float _bonusDamagePercentagePerStack = 0;
};

// Deals a part of the target's whole health.
class DealHpPercentageDamageCombatEffect : public DirectDamageCombatEffect {
 public:
  enum class Condition { None = 0, MaxHpPercentage = 1, ValidTargets = 2 };
  AUTHORED(DirectDamageCombatEffect, _damageAmount, _condition, _maxHpPercentage, _validTargets)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingFloat _damageAmount;  // percents
  Condition _condition = Condition::None;
  SelectableScalingFloat _maxHpPercentage;
  ValidTargetsType _validTargets = ValidTargetsType::SameTeam;
};

// Shares its damage among all who have a status, whoever the target is.
class SplitDamageAmongstFighters : public DirectDamageCombatEffect {
 public:
  enum class Condition { FightersWithStatus = 0 };
  AUTHORED(DirectDamageCombatEffect, _damageAmount, _condition, _statusPicker, _removeStatusAfterDamage)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  SelectableScalingInt _damageAmount;
  Condition _condition = Condition::FightersWithStatus;
  StatusPicker _statusPicker;
  bool _removeStatusAfterDamage = false;
};

}  // namespace game
