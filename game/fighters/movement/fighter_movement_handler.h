#pragma once

#include <memory>
#include <vector>

#include "engine/component.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "game/core/engine_types.h"

namespace game {

class FighterEntity;

// A dash, a lunge, a push: it goes on whatever the fighter wants.
struct FixedMovement {
  Vec2 Direction;
  float RampUpDuration = 0, RampDownDuration = 0;  // in seconds; 0 or less is none
  bool CanBeInterrupted = false;
  bool CrossGaps = false;  // and go through other fighters
};

// One that was started. It is finished once the fighter has let go of it, for whatever reason.
class StartedMovement {
 public:
  StartedMovement() = default;
  explicit StartedMovement(std::weak_ptr<const void> movement) : _movement(std::move(movement)) {}
  bool IsFinished() const { return _movement.expired(); }

 private:
  std::weak_ptr<const void> _movement;
};
Routine UntilFinished(StartedMovement movement);

// Moves a fighter: by its own steps, by pulls, and by fixed movements, whose velocities add up.
class AFighterMovementHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _movementCollidersParent, _terrainCollider)

  // Its own steps, wanted anew in each frame.
  void MoveInDirection(Vec2 movementDirection, Vec2 lookDirection);
  void MoveToDirection(Vec2 direction, float speed);  // a pull, for one physics step

  // A speed below 0 goes backwards. What has nowhere to go, or no time for it, is finished at once.
  StartedMovement StartFixedMovementWithDurationLimit(const FixedMovement& movement, float speed,
                                                      float duration);
  StartedMovement StartFixedMovementWithDistanceLimit(const FixedMovement& movement, float speed,
                                                      float distance);
  StartedMovement StartFixedMovementWithDistanceAndDuration(const FixedMovement& movement, float distance,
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
    float Duration, Speed = 0;
    float GapCrossingDuration = 0;  // how long it may cross gaps
    float Elapsed = 0;              // in steps, so that it goes as far whenever it begins

    bool Has(float time) const { return Elapsed > time - 0.001f; }  // come so far, but for rounding
    bool IsOver() const { return Has(Duration); }
    bool CrossesNow() const { return !Has(GapCrossingDuration); }
    Vec2 NextStep(bool rampsDown);  // its velocity there
  };

  Ref<FighterEntity> _fighter;
  Ref<engine::Body> _rigidBody;
  engine::BodyType _bodyTypeAtStart = engine::BodyType::Dynamic;
  bool _isFloatingFighter = false;

  Vec2 _walk;  // that the last frame wanted
  uint64_t _walkFrame = 0;
  Vec2 _velocityDuringCurrentFrame;
  std::vector<std::shared_ptr<FixedMovementData>> _fixedMovementsData;  // oldest first
  engine::RoutineHandle _fixedMovementRoutine, _groundWatch;
  bool _isMoveBlocked = false;  // by the fixed movements
  bool _isCrossing = false;     // one of them crosses gaps now

  bool CanWalk() const;
  Routine RunFixedMovements();
  void UpdateCrossing();
  float LandingDistance(Vec2 direction, float distance) const;
  bool IsOnGround() const;
  Routine WatchGround();
  void ReturnToGround();
};

}  // namespace game
