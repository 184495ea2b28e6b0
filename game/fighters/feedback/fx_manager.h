#pragma once

#include <vector>

#include "engine/animation/clip.h"
#include "engine/animation/tween.h"
#include "engine/drawing/renderer.h"
#include "game/combat/effects/combat_effect.h"
#include "game/combat/rarity.h"
#include "game/core/pools/entity_pool_handler.h"
#include "game/fighters/feedback/camera_shake.h"
#include "game/fighters/graphics_height.h"

namespace engine {
class Label;
}

namespace game {

class FxParticle;
class FxPooledEntity;

// A larger one overrides a smaller one.
enum class FreezeFrameType {
  None = 0,
  OnEnemyHit = 1,
  OnPlayerHit = 2,
  OnLastEnemyKilled = 3,
  OnEnemyImpactfulHit = 4,
  SlowMo = 5,
  ShortSlowMo = 6
};
enum class HapticFeedbackType { Light = 0, Medium = 1, Heavy = 2 };
enum class GraphicEffectType { DamageTaken = 0, Outline = 1 };
enum class FxSpawnSortingLayer { FX = 0, Default = 1, Floor = 2 };

using AnimationClips = std::vector<Ref<engine::AnimationClip>>;

struct ParticleLook {
  bool Glow = true;
  FxSpawnSortingLayer SortingLayer = FxSpawnSortingLayer::FX;
  int SortingOrder = 0;
  game::School School = School::None;  // tints it
};

// How an effect wants its particle to be.
struct SpawnParticleParameters {
  enum class ParticleTypes { Static = 0, Targeted = 1 };
  enum class TargetedParticleStates { Moving = 0, Ended = 1, Waiting = 2 };
  enum class SpawnSpace { WorldSpace = 0, InTargetTransform = 1 };

  AUTHORED(engine::None, ParticleType, Animations, StartAnimation, MiddleAnimation, EndAnimation, Speed,
           DistanceToHit, RotateTowardsDestination, InitialState, WaitingDuration, WaitingSpeed, Height,
           Space, SortingLayer, SortingOrderId, Glow)

  ParticleTypes ParticleType = ParticleTypes::Static;
  AnimationClips Animations;  // static: one of them plays in place
  // Targeted: it flies to its target.
  Ref<engine::AnimationClip> StartAnimation, MiddleAnimation, EndAnimation;
  float Speed = 0, DistanceToHit = 0.25f;
  bool RotateTowardsDestination = false;
  TargetedParticleStates InitialState = TargetedParticleStates::Moving;
  float WaitingDuration = -1, WaitingSpeed = 0;
  GraphicsHeight Height = GraphicsHeight::Torso;
  SpawnSpace Space = SpawnSpace::WorldSpace;
  FxSpawnSortingLayer SortingLayer = FxSpawnSortingLayer::FX;
  int SortingOrderId = 0;
  bool Glow = true;

  ParticleLook Look(School school) const { return {Glow, SortingLayer, SortingOrderId, school}; }
};

// Seconds of real time.
struct FreezeFrameTypeSetup {
  AUTHORED(engine::None, Type, Delay, Duration, Timescale)
  FreezeFrameType Type = FreezeFrameType::None;
  float Delay = 0, Duration = 0, Timescale = 0;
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
           _bigHighlightFxByRarity, _fullscreenHighlightFxByRarity, _cutsceneActorSmokeEffect)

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

  void FreezeFramesThenScreenShake(FreezeFrameType freezeFrameType, ScreenShakeType screenShakeType);

  void DisplaySmallHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity) {
    PlayFxByRarity(_smallFxByRarity, parent, position, rarity);
  }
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

 private:
  std::vector<FreezeFrameTypeSetup> _freezeFrameSetup;
  PooledEntityConfig _fxParticlePooledEntityConfig;
  std::vector<FxByRarity> _smallFxByRarity, _bigHighlightFxByRarity, _fullscreenHighlightFxByRarity;
  Ref<engine::AnimationClip> _cutsceneActorSmokeEffect;

  EntityPoolHandler<FxParticle> _fxParticlePoolHandler;
  FreezeFrameType _currentFreezeFrameType = FreezeFrameType::None;
  std::vector<std::string> _told;  // what went wrong already

  void TellOnce(const std::string& problem);
  template <class Call>
  bool TryTo(const char* what, const Call& call);  // false, and a line in the log, when it fails
  void PlayStatic(const AnimationClips& clips, const ParticleLook& look, Done onEnded, bool isProtected,
                  engine::FunctionRef<FxParticle&> place);
  void Rumble(float strength, float seconds);
  Routine Freeze(FreezeFrameType freezeFrameType, ScreenShakeType screenShakeType);
  void PlayFxByRarity(std::vector<FxByRarity>& effects, engine::SceneObject& parent, Vec2 position,
                      RarityBaseEnum rarity);
  static void SetGraphicalEffect(engine::Renderer& renderer, GraphicEffectType effectType, float value);
};

}  // namespace game
