#pragma once

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/combat/statuses/status_effect.h"
#include "game/fighters/feedback/camera_shake.h"
#include "game/fighters/feedback/floating_text_types.h"
#include "game/fighters/feedback/fx_types.h"

// What is seen and heard of a status, beside what it shows as long as it lasts.

namespace game {

class InterruptTargetStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _forceInterrupt)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  bool _forceInterrupt = false;
};

class PlayAnimationStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _useAnimatorEvent, _fighterAnimationName, _weaponAnimationName)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  bool _useAnimatorEvent = false;  // then the names are those of triggers
  std::string _fighterAnimationName, _weaponAnimationName;
};

class PlaySoundStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _soundEvent)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  Ref<engine::SoundEvent> _soundEvent;
};

class ApplyFxStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _screenShake, _freezeFrame, _fxParticleParameters, _protectParticle)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  ScreenShakeType _screenShake = ScreenShakeType::None;
  FreezeFrameType _freezeFrame = FreezeFrameType::None;
  SpawnParticleParameters _fxParticleParameters;
  bool _protectParticle = false;
};

class GenerateFloatingTextStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _floatingText, _floatingTextColor, _size, _graphicsHeight)
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  engine::LocalizedText _floatingText;
  engine::Color _floatingTextColor;
  FloatingTextSize _size = FloatingTextSize::Xs;
  GraphicsHeight _graphicsHeight = GraphicsHeight::HpBar;
};

// Another particle for each range of stacks.
class ShowStatusFxBasedOnStackAmountStatusEffect : public StatusEffect {
 public:
  struct ParticleFxPerStackAmount {
    AUTHORED(engine::None, ParticleFx, MinStackAmount, MaxStackAmount, PlaySound, Sound)
    engine::AssetRef<engine::SceneObject> ParticleFx;
    int MinStackAmount = 0, MaxStackAmount = 0;
    bool PlaySound = false;
    Ref<engine::SoundEvent> Sound;
  };
  AUTHORED(StatusEffect, _particleFxPerStack, _height)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void EndEffect(Ref<FighterEntity> target, const StatusContextPtr& status, const OriginPtr& origin) override;
  void UpdateParameters(StatusCore& currentStatus, int newStacksAmount, int newScalingLevel) override;
  void ResetEffect() override;
  void OnDestroyed() override { _particleFx.Stop(); }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<ParticleFxPerStackAmount> _particleFxPerStack;  // the first one for any other number
  GraphicsHeight _height = GraphicsHeight::Feet;

  int _currentParticleFx = -1;
  ShownStatusParticleFx _particleFx;
  Ref<FighterEntity> _target;

  int ChooseParticle(int stacks) const;
  void Show(int stacks);
};

}  // namespace game
