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

  // Its own steps, wanted anew in each frame.
  void MoveInDirection(Vec2 movementDirection, Vec2 lookDirection);
  void MoveToDirection(Vec2 direction, float speed);  // a pull, for one physics step

  // A speed below 0 goes backwards. What has nowhere to go, or no time for it, is finished at once.
  void StartFixedMovementWithDurationLimit(const FixedMovement& movement, float speed, float duration);
  void StartFixedMovementWithDistanceLimit(const FixedMovement& movement, float speed, float distance);
  void StartFixedMovementWithDistanceAndDuration(const FixedMovement& movement, float distance,
                                                 float duration);
  void StopFixedMovement();     // all of them
  void OnFighterInterrupted();  // those that can be

  void ToggleCollisions(bool on);
  virtual void FreezeAndRemoveCollisions(bool freeze);
  virtual void AllowGapAndFightersCrossing();
  virtual void ForbidGapAndFightersCrossing();

  virtual Vec2 Velocity() const = 0;
  virtual void TeleportToPosition(Vec2 position) = 0;
  virtual void StopMovement() = 0;

  Vec2 FighterColliderPosition() const;  // (0, 0) without a collider
  float CharacterCollisionRadius() const;
  const Ref<FighterEntity>& Fighter() const { return _fighter; }
  float WalkingSpeed() const;

  bool IsSprinting = false;
  static constexpr float SprintFactor = 1.33f;
  static constexpr float SpeedOf(float movementSpeed) { return movementSpeed / 33; }  // units in a second

  void OnCreated() override;
  void OnEnabled() override;
  void OnPhysicsStep() override;
  void OnDisabled() override;

 protected:
  virtual bool CanMove() const = 0;
  virtual void ApplyVelocity(Vec2 velocity) = 0;

  const Ref<engine::Body>& RigidBody() const { return _rigidBody; }
  bool IsFloatingFighter() const { return _isFloatingFighter; }
  bool IsMovingFixedly() const { return !_fixedMovementsData.empty(); }

 private:
  Ref<engine::SceneObject> _movementCollidersParent;
  Ref<engine::CapsuleCollider> _terrainCollider;

  struct FixedMovementData {
    FixedMovement Movement;
    float Duration, Speed;
    float GapCrossingDuration;  // how long it may cross gaps; below 0 not at all
    float Elapsed = 0;          // in steps, so that it goes as far whenever it begins

    bool IsOver() const { return Elapsed > Duration - 0.001f; }
    bool CrossesNow() const { return Elapsed <= GapCrossingDuration; }
    Vec2 NextStep(bool rampsDown);  // its velocity there
    void Finish() const;
  };

  Ref<FighterEntity> _fighter;
  Ref<engine::Body> _rigidBody;
  engine::BodyType _bodyTypeAtStart = engine::BodyType::Dynamic;
  bool _isFloatingFighter = false;

  Vec2 _walk;  // that the last frame wanted
  uint64_t _walkFrame = 0;
  Vec2 _velocityDuringCurrentFrame;
  std::vector<FixedMovementData> _fixedMovementsData;  // oldest first
  engine::RoutineHandle _fixedMovementRoutine, _groundWatch;
  bool _isMoveBlocked = false;  // by the fixed movements
  bool _isCrossing = false;     // one of them crosses gaps now

  bool CanWalk() const;
  Routine RunFixedMovements();
  void DropFinished();
  void UpdateCrossing();
  float LandingDistance(Vec2 direction, float distance) const;
  bool IsOnGround() const;
  Routine WatchGround();
  void ReturnToGround();
};

}  // namespace game
