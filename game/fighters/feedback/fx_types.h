#pragma once

#include <vector>

#include "engine/animation/clip.h"
#include "engine/function_ref.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"
#include "game/fighters/graphics_height.h"

// What effects can ask FxManager for.

namespace game {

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

// Darkens a room, or lights it up. In seconds of real time; without a way out it stays so.
struct RoomLightPulse {
  float Multiplier = 0.5f;
  float In = 0.1f, Hold = 0, Out = 0.1f;
};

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
  // For whoever lets it carry something.
  void CheckThatItArrives(const engine::FunctionRef<const std::string&>& tell) const {
    if (Speed <= 0) tell("its particle needs a Speed: it would never arrive");
    if (InitialState == TargetedParticleStates::Waiting && WaitingDuration <= 0)
      tell("its particle needs a WaitingDuration: it would wait for ever");
  }
};

}  // namespace game
