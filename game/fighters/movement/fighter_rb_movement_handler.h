#pragma once

#include "game/fighters/movement/fighter_movement_handler.h"

namespace game {

// Moves a fighter that somebody steers, by its body.
class FighterRbMovementHandler : public AFighterMovementHandler {
 public:
  AUTHORED(AFighterMovementHandler)

  Vec2 Velocity() const override;
  void TeleportToPosition(Vec2 position) override;
  void StopMovement() override;

 protected:
  bool CanMove() const override;
  void ApplyVelocity(Vec2 velocity) override;
};

}  // namespace game
