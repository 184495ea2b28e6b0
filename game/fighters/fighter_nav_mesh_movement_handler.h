#pragma once

#include <optional>

#include "game/combat/combat_effect.h"
#include "game/fighters/fighter_movement_handler.h"

namespace game {

// Moves a fighter that finds its own way.
class FighterNavMeshMovementHandler : public AFighterMovementHandler {
 public:
  AUTHORED(AFighterMovementHandler, _alwaysLookInVelocityDirection)

  void SetDestination(Vec2 destination);  // may be called in every frame
  void ResetPath();
  Routine MoveFighterToPosition(Vec2 destination, float distanceFromWaypoint, Done onArrived);
  bool IsNavMeshAgentActiveAndEnabled() const;
  void SetNavMeshParameters(std::optional<float> speed, std::optional<float> stoppingDistance,
                            std::optional<bool> autoBraking = {});

 private:
  bool _alwaysLookInVelocityDirection = false;
};

}  // namespace game
