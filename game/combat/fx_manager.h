#pragma once

#include <span>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/drawing/sprite_renderer.h"
#include "game/combat/camera_shake.h"
#include "game/combat/combat_effect.h"
#include "game/combat/rarity.h"
#include "game/fighters/graphics_height.h"

namespace game {

class FxParticle;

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
  Ref<engine::AnimationClip> StartAnimation, MiddleAnimation,
      EndAnimation;  // targeted: it flies to its target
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

// What the player sees and feels of a blow: particles, flashes, freezes, shakes. What can't be shown is
// logged once; nobody who asks for it fails.
class FxManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  // One of the clips, by chance.
  Ref<FxParticle> InstantiateStaticParticleInWorldSpace(const AnimationClips& clips, Vec2 position,
                                                        float rotation, const ParticleLook& look,
                                                        Done onEnded = {}, bool isProtected = false);
  Ref<FxParticle> InstantiateStaticParticleInTransform(const AnimationClips& clips,
                                                       engine::SceneObject& parent, const ParticleLook& look,
                                                       Done onEnded = {}, bool isProtected = false);
  // Flies to the target, or to where it was last. One that can't be had arrives at once.
  Ref<FxParticle> InstantiateTargetedParticle(const SpawnParticleParameters& parameters,
                                              Ref<engine::SceneObject> target, Vec2 position, float rotation,
                                              Done onParticleArrived, School school = School::None,
                                              Done onEnded = {});

  void FreezeFramesThenScreenShake(FreezeFrameType freezeFrameType, ScreenShakeType screenShakeType);
  void AnimateRoomGlobalLight(float multiplier, float inDuration, float holdDuration, float outDuration);

  void DisplaySmallHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity);
  void DisplayBigHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity,
                                   bool playSound);
  void DisplayFullscreenHighlightRarityFx(engine::SceneObject& parent, Vec2 position, RarityBaseEnum rarity,
                                          bool playSound);

  void ActivateGraphicalEffect(std::span<const Ref<engine::SpriteRenderer>> renderers,
                               GraphicEffectType effectType);
  void DeactivateGraphicalEffect(std::span<const Ref<engine::SpriteRenderer>> renderers,
                                 GraphicEffectType effectType);

  void HapticFeedback(HapticFeedbackType type);
};

}  // namespace game
