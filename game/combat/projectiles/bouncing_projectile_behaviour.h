#pragma once

#include "engine/sound/sound.h"
#include "game/combat/projectiles/projectile_behaviour.h"

namespace game {

// Flies from one fighter to the next.
class BouncingProjectileBehaviour : public ProjectileBehaviour {
 public:
  enum class FirstTargetType { RegisteredTarget = 0, ClosestTargetToRegistered = 1 };

  AUTHORED(ProjectileBehaviour, FirstTarget, BouncesAmount, MaxDistanceToBounce, CanBounceOnSameTargetTwice,
           _triggerSpecificAnimationOnBounce, _playSoundOnBounce, _soundOnBounce, _maxRandomAngleOnBounce,
           _delayBetweenHits, _distanceToRegisterBounce, AngularSpeed)

  void Initialize(const ProjectileFlight& flight) override;
  void OnPoolRelease() override;
  void OnCreated() override;

 protected:
  Routine Behaviour() override;
  void OnHit(engine::Collider& other) override;
  void StopFlight() override;

 private:
  FirstTargetType FirstTarget = FirstTargetType::RegisteredTarget;
  SelectableScalingInt BouncesAmount;  // how many it hits
  float MaxDistanceToBounce = 0;
  bool CanBounceOnSameTargetTwice = false;
  bool _triggerSpecificAnimationOnBounce = false;
  bool _playSoundOnBounce = false;
  Ref<engine::SoundEvent> _soundOnBounce;
  float _maxRandomAngleOnBounce = 30;  // by which each flight begins beside its aim
  float _delayBetweenHits = 0.2f;
  float _distanceToRegisterBounce = 1;  // how near it comes to whom it has hit
  float AngularSpeed = 50;              // degrees in a second

  std::vector<Ref<engine::Collider>> _colliders;
  Ref<FighterEntity> _previousTarget, _currentTarget;
  int _bouncesLeft = 0;
  engine::RoutineHandle _leap;  // to the current target
  bool _hitRegistered = false;

  Ref<FighterEntity> NextTarget() const;
  Routine FlyTo(Ref<FighterEntity> target);
  void OnHitEnd();
};

}  // namespace game
