#pragma once

#include "game/combat/projectiles/projectile_behaviour.h"

namespace game {

// Follows somebody, turning no faster than it can.
class TargetedProjectileBehaviour : public ProjectileBehaviour {
 public:
  AUTHORED(ProjectileBehaviour, AngularSpeed, _projectileTarget, MaxDistanceToTarget, _distanceBeforeStopping,
           _canOnlyHitTarget, _followTargetWhileBeingDestroyed)

  void OnPoolRelease() override;

 protected:
  Routine Behaviour() override;
  bool IsTargetValid(const Ref<FighterEntity>& fighter) const override;
  void StartDestructionAnimation() override;

 private:
  float AngularSpeed = 0;  // degrees in a second
  TargetType _projectileTarget = TargetType::Target;
  float MaxDistanceToTarget = 8;      // of the closest one
  float _distanceBeforeStopping = 0;  // nearer than that it crawls
  bool _canOnlyHitTarget = false;     // and ends with it
  bool _followTargetWhileBeingDestroyed = false;

  Ref<FighterEntity> _target;

  Ref<FighterEntity> ChooseTarget() const;
  Ref<FighterEntity> GetClosestTarget() const;
  Routine FollowTarget();
};

}  // namespace game
