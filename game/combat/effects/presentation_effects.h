#pragma once

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/combat/effects/combat_effect.h"
#include "game/combat/effects/value_scaling.h"
#include "game/fighters/feedback/camera_shake.h"
#include "game/fighters/feedback/floating_text_types.h"
#include "game/fighters/feedback/fx_types.h"

// Effects that are seen, heard or remembered, and do no harm.

namespace game {

// On the caster.
class ActivateGraphicEffectCombatEffect : public LastingCombatEffect {
 public:
  AUTHORED(LastingCombatEffect, _effect, _applyOnWeapon, _endCondition, _duration)
  ActivateGraphicEffectCombatEffect() : LastingCombatEffect(EndCondition::Duration) {}

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
  void TakeBack(const Ref<FighterEntity>& caster) override;

 private:
  GraphicEffectType _effect = GraphicEffectType::DamageTaken;
  bool _applyOnWeapon = false;
  SelectableScalingFloat _duration;  // seconds

  engine::RoutineHandle _revokeGraphicEffectCoroutine;
  Routine RevokeGraphicEffectAfterDelay(Ref<FighterEntity> caster, float delay);
};

class ApplyFxCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _screenShake, _freezeFrame, _particles, _spawnWithTargetRotation,
           _spawnWithCasterRotation, _instantiateInTargetTransform, _height, _targetHeight, _particleLayer,
           _glow, _protectParticle, _animateRoomLight, _animateRoomLightDuration, _animateRoomLightDurationIn,
           _animateRoomLightDurationOut, _animateRoomLightMultiplier)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  ScreenShakeType _screenShake = ScreenShakeType::None;
  FreezeFrameType _freezeFrame = FreezeFrameType::None;
  AnimationClips _particles;  // one of them, by chance
  bool _spawnWithTargetRotation = false, _spawnWithCasterRotation = false;
  bool _instantiateInTargetTransform = false;  // then it moves with the target
  GraphicsHeight _height = GraphicsHeight::Torso, _targetHeight = GraphicsHeight::Feet;
  FxSpawnSortingLayer _particleLayer = FxSpawnSortingLayer::FX;
  bool _glow = true, _protectParticle = false;
  bool _animateRoomLight = false;
  float _animateRoomLightDuration = 0, _animateRoomLightDurationIn = 0.1f,
        _animateRoomLightDurationOut = 0.1f;
  float _animateRoomLightMultiplier = 0.5f;
};

class GenerateFloatingTextCombatEffect : public InstantCombatEffect {
 public:
  enum class FloatingTextTarget { Caster = 0, Target = 1 };
  AUTHORED(InstantCombatEffect, _useLocalizedText, _floatingText, _floatingTextString, _floatingTextColor,
           _floatingTextTarget, _floatingTextSize, _graphicsHeight)

  Routine ApplyEffectOnProjectile(Ref<FighterEntity> caster, Ref<ProjectileBehaviour> projectile,
                                  OriginPtr origin, Done onEffectEnd) override;

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  bool _useLocalizedText = true;
  engine::LocalizedText _floatingText;
  std::string _floatingTextString;
  engine::Color _floatingTextColor;
  FloatingTextTarget _floatingTextTarget = FloatingTextTarget::Caster;
  FloatingTextSize _floatingTextSize = FloatingTextSize::Xs;
  GraphicsHeight _graphicsHeight = GraphicsHeight::HpBar;
};

// On the caster.
class PlayAnimationCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _useAnimatorEvent, _fighterAnimationName, _weaponAnimationName)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  bool _useAnimatorEvent = false;
  std::string _fighterAnimationName, _weaponAnimationName;
};

class PlaySoundCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect, _soundEvent, _stopSoundIfInterrupted)

  void SkillInterrupted(Ref<FighterEntity> caster, Ref<FighterEntity> target) override;
  void SkillFinished(Ref<FighterEntity>, Ref<FighterEntity>) override { LetGo(); }
  void OnDisabled() override { LetGo(); }

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  Ref<engine::SoundEvent> _soundEvent;
  bool _stopSoundIfInterrupted = false;
  Ref<engine::SoundInstance> _soundInstance;
  void LetGo();
};

// So that what strikes each fighter only once per cast passes the target by.
class ApplyOriginIdCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
};

}  // namespace game
