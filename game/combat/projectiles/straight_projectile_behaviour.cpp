#include "game/combat/projectiles/straight_projectile_behaviour.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StraightProjectileBehaviour);

Routine StraightProjectileBehaviour::Behaviour() {
  Vec2 initial = InitialDirection(), direction = initial;
  float side = 1;
  // Steps are counted, since a sum of their lengths would drift.
  for (int step = 0; static_cast<float>(step) * Clock::PhysicsStep < Flight().Lifetime; ++step) {
    float turn;
    if (_angularMovementType == AngularMovementType::ConstantSpeedFromCenter) {
      direction = SpiralDirection(initial);
      turn = MiscMath::AngleWithVector(direction, Forward());
    } else {
      turn = Turn(initial, direction, side);
      direction = direction.Rotated(turn);
    }
    if (_rotateSprite && turn != 0) TurnTo(Owner().Rotation() + turn);
    SetVelocity(direction * Speed());
    co_await PhysicsStep();
  }
  if (_applyEffectsOnLifetimeEnd) ApplyEffects({});
  FinishBehaviour();
}

Vec2 StraightProjectileBehaviour::InitialDirection() const {
  switch (_initialDirection) {
    case InitialDirectionType::AwayFromSpawnReferential:
      return (Position() - Flight().SpawnReferential).Normalized();
    case InitialDirectionType::Right:
      return {1, 0};
    case InitialDirectionType::Left:
      return {-1, 0};
    case InitialDirectionType::TowardsTarget:
      if (Flight().Target) return (Aim(Flight().Target) - Position()).Normalized();
      return Forward();
    case InitialDirectionType::OwnRotation:
      return Forward();
  }
  throw ArgumentOutOfRange("_initialDirection", _initialDirection);
}

float StraightProjectileBehaviour::Turn(Vec2 initial, Vec2 direction, float& side) const {
  float turned = MiscMath::AngleWithVector(direction, initial);
  float turn = _angularSpeed * Clock::PhysicsStep;
  switch (_angularMovementType) {
    case AngularMovementType::None:
      return 0;
    case AngularMovementType::ConstantAngularMovement:
      return _stopRotationAfterAngle && turned >= _maxRotationAmount ? 0 : turn;
    case AngularMovementType::OscillateAngularMovement:
      // Only on the way out, or it would turn back and forth at the edge.
      if (std::abs(turned) > _angularMovementAmplitude && turned * side * turn > 0) side = -side;
      return side * turn;
    case AngularMovementType::ConstantSpeedFromCenter:
      break;
  }
  throw ArgumentOutOfRange("_angularMovementType", _angularMovementType);
}

Vec2 StraightProjectileBehaviour::SpiralDirection(Vec2 fallback) const {
  Vec2 way = Position() - Flight().SpawnReferential;
  Vec2 outwards = way != Vec2() ? way.Normalized() : fallback != Vec2() ? fallback : Forward();
  Vec2 around{-outwards.y, outwards.x};
  float widening = std::max(_distanceWithRevolution, 0.001f) / (2 * std::numbers::pi_v<float>);
  return (around * way.Length() + outwards * widening).Normalized();
}

}  // namespace game
