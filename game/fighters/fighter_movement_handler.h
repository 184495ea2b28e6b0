#pragma once

#include <memory>
#include <vector>

#include "engine/component.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "game/core/engine_types.h"

namespace game {

class FighterEntity;

// Set when a fixed movement ends, however that happens. Whoever waits for it keeps it and looks.
using MovementFlag = std::shared_ptr<bool>;

// A dash, a lunge, a push: it goes on whatever the fighter wants.
struct FixedMovement {
  Vec2 Direction;
  float RampUpDuration = 0, RampDownDuration = 0;  // in seconds; 0 or less is none
  MovementFlag IsFinished;                         // may be missing
  bool CanBeInterrupted = false;
  bool CrossGaps = false;  // and go through other fighters
};

// Moves a fighter: by its own steps, by pulls, and by fixed movements, whose velocities add up.
class AFighterMovementHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _movementCollidersParent, _terrainCollider)

  void MoveInDirection(Vec2 movementDirection, Vec2 lookDirection);  // in each frame
  void MoveToDirection(Vec2 direction, float speed);                 // a pull, for one physics step

  // A speed below 0 goes backwards. What has no way to go is finished at once.
  void StartFixedMovementWithDurationLimit(const FixedMovement& movement, float speed, float duration);
  void StartFixedMovementWithDistanceLimit(const FixedMovement& movement, float speed, float distance);
  void StartFixedMovementWithDistanceAndDuration(const FixedMovement& movement, float distance,
                                                 float duration);
  void StopFixedMovement();     // all of them
  void OnFighterInterrupted();  // those that can be

  void ToggleCollisions(bool on);
  virtual void FreezeAndRemoveCollisions(bool freeze) = 0;
  virtual void AllowGapAndFightersCrossing() = 0;
  virtual void ForbidGapAndFightersCrossing() = 0;

  virtual Vec2 Velocity() const = 0;
  virtual void TeleportToPosition(Vec2 position) = 0;
  virtual void StopMovement() = 0;

  Vec2 FighterColliderPosition() const;
  float CharacterCollisionRadius() const;
  const Ref<FighterEntity>& Fighter() const { return _fighter; }

  bool IsSprinting = false;

 protected:
  virtual bool CanMove() const = 0;
  virtual void ApplyVelocity(Vec2 velocity) = 0;

 private:
  Ref<engine::SceneObject> _movementCollidersParent;
  Ref<engine::CapsuleCollider> _terrainCollider;
  Ref<FighterEntity> _fighter;
};

}  // namespace game
