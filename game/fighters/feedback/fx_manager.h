#pragma once

#include <optional>
#include <vector>

#include "engine/animation/tween.h"
#include "engine/drawing/renderer.h"
#include "game/combat/effects/combat_effect.h"
#include "game/core/pools/entity_pool_handler.h"
#include "game/core/terms/rarity.h"
#include "game/fighters/feedback/camera_shake.h"
#include "game/fighters/feedback/fx_types.h"

namespace engine {
class Label;
}

namespace game {

class FxParticle;
class FxPooledEntity;

// Seconds of real time, and what is felt in the hand.
struct FreezeFrameTypeSetup {
  AUTHORED(engine::None, Type, Delay, Duration, Timescale, Haptics)
  FreezeFrameType Type = FreezeFrameType::None;
  float Delay = 0, Duration = 0, Timescale = 0;
  std::optional<HapticFeedbackType> Haptics;
};

struct FxByRarity {
  AUTHORED(engine::None, Rarities, PooledEntityConfig)
  std::vector<RarityBaseEnum> Rarities;
  game::PooledEntityConfig PooledEntityConfig;
  EntityPoolHandler<FxPooledEntity> PoolHandler;
};

// What the player sees of a blow: particles, flashes, freezes, shakes. What can't be shown is logged once;
// nobody who asks for it fails.
class FxManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _freezeFrameSetup, _fxParticlePooledEntityConfig, _smallFxByRarity,
           _bigHighlightFxByRarity, _fullscreenHighlightFxByRarity, _screenHighlight,
           _cutsceneActorSmokeEffect, _runeParticle)

  // One of the clips, by chance. Angles are degrees. A protected one is not taken back by a full pool.
  void InstantiateStaticParticleInWorldSpace(const AnimationClips& clips, Vec2 position, float rotation,
                                             const ParticleLook& look, Done onEnded = {},
                                             bool isProtected = false);
  void InstantiateStaticParticleInTransform(const AnimationClips& clips, engine::SceneObject& parent,
                                            const ParticleLook& look, Done onEnded = {},
                                            bool isProtected = false);
  // Flies to the target, or to where it was last. One that can't be had arrives at once.
  void InstantiateTargetedParticle(const SpawnParticleParameters& parameters, Ref<engine::SceneObject> target,
                                   Vec2 position, float rotation, Done onParticleArrived,
                                   School school = School::None, Done onEnded = {});

  void ShowRune(School school, Vec2 place);  // that a blow brought along

  void FreezeFramesThenScreenShake(FreezeFrameType freezeFrameType, ScreenShakeType screenShakeType);

  // All lights of the room together. Whoever comes meanwhile has to wait, and gives up after a while.
  void AnimateRoomGlobalLight(const RoomLightPulse& pulse) { StartRoutine(PulseRoomLight(pulse)); }

  // Below an element of a screen they flare up in its middle instead, in front of it.
  void DisplaySmallHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity);
  void DisplayBigHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity,
                                   bool playSound);
  void DisplayFullscreenHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity,
                                          bool playSound);

  static void ActivateGraphicalEffect(engine::Renderer& renderer, GraphicEffectType effectType) {
    SetGraphicalEffect(renderer, effectType, 1);
  }
  static void DeactivateGraphicalEffect(engine::Renderer& renderer, GraphicEffectType effectType) {
    SetGraphicalEffect(renderer, effectType, 0);
  }

  // Counts up or down in a text, whose number stands between the prefix and the suffix.
  static engine::Tween AnimateTextValue(engine::Label& text, int start, int end, float duration,
                                        bool playSound, std::string prefix = "", std::string suffix = "");

  // Felt by those who have not switched it off.
  void Vibrate() { Rumble(1, 0.4f); }
  void HapticFeedback(HapticFeedbackType type);

  const Ref<engine::AnimationClip>& CutsceneActorSmokeEffect() const { return _cutsceneActorSmokeEffect; }

  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<FreezeFrameTypeSetup> _freezeFrameSetup;
  PooledEntityConfig _fxParticlePooledEntityConfig;
  std::vector<FxByRarity> _smallFxByRarity, _bigHighlightFxByRarity, _fullscreenHighlightFxByRarity;
  engine::AssetRef<engine::SceneObject> _screenHighlight;
  Ref<engine::AnimationClip> _cutsceneActorSmokeEffect, _runeParticle;

  EntityPoolHandler<FxParticle> _fxParticlePoolHandler;
  FreezeFrameType _currentFreezeFrameType = FreezeFrameType::None;
  bool _roomLightIsBeingAnimated = false;
  std::vector<std::string> _told;  // what went wrong already

  void TellOnce(const std::string& problem);
  template <class Call>
  bool TryTo(const char* what, const Call& call);  // false, and a line in the log, when it fails
  void PlayStatic(const AnimationClips& clips, const ParticleLook& look, Done onEnded, bool isProtected,
                  engine::FunctionRef<FxParticle&> place);
  void Rumble(float strength, float seconds);
  Routine PulseRoomLight(RoomLightPulse pulse);
  Routine Freeze(FreezeFrameType freezeFrameType, ScreenShakeType screenShakeType);
  void PlayFxByRarity(std::vector<FxByRarity>& effects, engine::SceneObject& parent, Vec2 position,
                      RarityBaseEnum rarity, float sizeOnScreen);
  static void SetGraphicalEffect(engine::Renderer& renderer, GraphicEffectType effectType, float value);
};

}  // namespace game
