#include "game/combat/projectiles/targeted_projectile_behaviour.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(TargetedProjectileBehaviour);

Routine TargetedProjectileBehaviour::Behaviour() {
  _target = ChooseTarget();
  float heading = !_target || RotateWithDirection ? Owner().Rotation() : Bearing(Aim(_target));
  for (double end = GameClock.now + Flight().Lifetime; GameClock.now < end; co_await NextFrame()) {
    if (_canOnlyHitTarget && !Lives(_target)) {
      StartDestructionAnimation();
      co_return;
    }
    if (_projectileTarget == TargetType::Closest) _target = GetClosestTarget();
    if (_target) {
      heading = MiscMath::TurnedTowards(heading, Bearing(Aim(_target)), AngularSpeed * GameClock.delta);
      if (RotateWithDirection) TurnTo(heading);
    }
    bool isThere = _target && Distance(Position(), Aim(_target)) <= _distanceBeforeStopping;
    Vec2 direction = RotateWithDirection ? Forward() : Vec2{0, -1}.Rotated(heading);
    SetVelocity(direction * Speed() * (isThere ? 0.1f : 1));
    if (_projectileTarget == TargetType::Caster && Caster() && Distance(Position(), Aim(Caster())) < 0.5f)
      break;
  }
  FinishBehaviour();
}

Ref<FighterEntity> TargetedProjectileBehaviour::ChooseTarget() const {
  switch (_projectileTarget) {
    case TargetType::Target:
      return Flight().Target;
    case TargetType::Caster:
      return Caster();
    case TargetType::Closest:
      return GetClosestTarget();
  }
  throw ArgumentOutOfRange("_projectileTarget", _projectileTarget);
}

Ref<FighterEntity> TargetedProjectileBehaviour::GetClosestTarget() const {
  return TargetSelectionUtils::TryGetTarget(Position(), Team(), 0, MaxDistanceToTarget,
                                            LineOfSightType::None);
}

bool TargetedProjectileBehaviour::IsTargetValid(const Ref<FighterEntity>& fighter) const {
  return _canOnlyHitTarget ? fighter == _target : ProjectileBehaviour::IsTargetValid(fighter);
}

void TargetedProjectileBehaviour::StartDestructionAnimation() {
  bool isFirst = !IsBeingDestroyed();
  ProjectileBehaviour::StartDestructionAnimation();
  bool isAnimated = isFirst && HasActiveProjectileState();
  if (isAnimated && _followTargetWhileBeingDestroyed) StartRoutine(FollowTarget());
}

// Until the animation is over, and the projectile back in its pool.
Routine TargetedProjectileBehaviour::FollowTarget() {
  for (; _target; co_await NextFrame()) {
    TurnTo(Bearing(Aim(_target)));
    Owner().SetPosition(Aim(_target));
  }
}

void TargetedProjectileBehaviour::OnPoolRelease() {
  _target = {};
  ProjectileBehaviour::OnPoolRelease();
}

}  // namespace game
