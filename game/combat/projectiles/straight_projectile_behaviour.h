#pragma once

#include "game/combat/projectiles/projectile_behaviour.h"

namespace game {

// Flies in a direction that may turn on the way.
class StraightProjectileBehaviour : public ProjectileBehaviour {
 public:
  enum class InitialDirectionType {
    AwayFromSpawnReferential = 0,
    OwnRotation = 1,
    Right = 2,
    Left = 3,
    TowardsTarget = 4
  };
  enum class AngularMovementType {
    None = 0,
    ConstantAngularMovement = 1,
    OscillateAngularMovement = 2,
    ConstantSpeedFromCenter = 3  // a spiral around where it was fired
  };

  AUTHORED(ProjectileBehaviour, _initialDirection, _angularMovementType, _angularSpeed, _rotateSprite,
           _stopRotationAfterAngle, _maxRotationAmount, _angularMovementAmplitude, _distanceWithRevolution,
           _applyEffectsOnLifetimeEnd)

 protected:
  Routine Behaviour() override;

 private:
  InitialDirectionType _initialDirection = InitialDirectionType::AwayFromSpawnReferential;
  AngularMovementType _angularMovementType = AngularMovementType::None;
  float _angularSpeed = 0;  // degrees in a second
  bool _rotateSprite = true;
  bool _stopRotationAfterAngle = false;
  float _maxRotationAmount = 0;
  float _angularMovementAmplitude = 45;  // to either side
  float _distanceWithRevolution = 1;     // by which each turn of the spiral is wider
  bool _applyEffectsOnLifetimeEnd = false;

  Vec2 InitialDirection() const;
  float Turn(Vec2 initial, Vec2 direction, float& side) const;
  Vec2 SpiralDirection(Vec2 fallback) const;
};

}  // namespace game
