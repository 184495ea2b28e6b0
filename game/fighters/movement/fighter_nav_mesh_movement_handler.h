#pragma once

#include <optional>

#include "game/combat/effects/combat_effect.h"
#include "game/fighters/fighter_attributes_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/fighters/movement/nav_destination.h"

namespace game {

// Moves a fighter that finds its own way.
class FighterNavMeshMovementHandler : public AFighterMovementHandler {
 public:
  AUTHORED(AFighterMovementHandler, _alwaysLookInVelocityDirection)

  void SetDestination(Vec2 destination);  // may be called in every frame
  bool HasArrived() const;                // or stands as near as it gets
  void ResetPath();
  Routine MoveFighterToPosition(Vec2 destination, float distanceFromWaypoint, Done onArrived);
  bool IsNavMeshAgentActiveAndEnabled() const;
  void SetNavMeshParameters(std::optional<float> speed, std::optional<float> stoppingDistance,
                            std::optional<bool> autoBraking = {});
  void LookInVelocityDirection(bool instant);

  Vec2 Velocity() const override;
  void TeleportToPosition(Vec2 position) override;
  void StopMovement() override;
  void FreezeAndRemoveCollisions(bool freeze) override;
  void AllowGapAndFightersCrossing() override;
  void ForbidGapAndFightersCrossing() override;

  void OnCreated() override;
  void OnStarted() override;
  void OnPhysicsStep() override;

 protected:
  bool CanMove() const override;
  void ApplyVelocity(Vec2 velocity) override;

 private:
  bool _alwaysLookInVelocityDirection = false;

  Ref<engine::NavAgent> _navMeshAgent;
  engine::NavKind _initialNavMeshAgentKind = engine::NavKind::Grounded;
  NavDestination _destination;

  void OnMovementSpeedChanged(const AttributeChange& change);
};

}  // namespace game
