#pragma once

#include "engine/animation/animator.h"
#include "engine/drawing/sprite_renderer.h"
#include "game/combat/effects/combat_effect.h"
#include "game/core/pools/generic_pooled_entity.h"
#include "game/fighters/feedback/fx_types.h"

namespace game {

// A clip that plays somewhere, or flies to somebody and does something there.
class FxParticle : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity, _staticAnimator, _targetedFxAnimator, _spriteRenderer, _animator)
  OPERATIONS(GenericPooledEntity, DestroyParticle)

  // On the inactive object.
  void InitializeStaticParticle(const Ref<engine::AnimationClip>& clip, const ParticleLook& look,
                                Done onEnded);
  void InitializeTargetedFxParticle(const SpawnParticleParameters& parameters,
                                    Ref<engine::SceneObject> target, School school, Done onParticleArrived,
                                    Done onEnded);
  void EndTargetedParticle();  // it has arrived
  void DestroyParticle();      // after its last clip

  void OnPhysicsStep() override;
  void OnDisabled() override { ReleaseIfSwitchedOff(); }
  void OnPoolRelease() override;

 private:
  using State = SpawnParticleParameters::TargetedParticleStates;

  Ref<engine::AnimatorController> _staticAnimator, _targetedFxAnimator;
  Ref<engine::SpriteRenderer> _spriteRenderer;
  Ref<engine::Animator> _animator;

  State _state = State::Ended;
  Done _onParticleArrived, _onDeath;
  Ref<engine::SceneObject> _target;
  Vec2 _lastTargetPosition, _waitingDirection;
  float _speed = 0, _waitingSpeed = 0, _distanceToHit = 0;
  float _elapsedTime = 0, _particleWaitingLifetime = 0;
  bool _rotateTowardsDestination = false;

  void SetupParticle(const ParticleLook& look, Done onEnded);
  void Wait();
  void Fly();
  void TurnTowards(Vec2 direction);
};

}  // namespace game
