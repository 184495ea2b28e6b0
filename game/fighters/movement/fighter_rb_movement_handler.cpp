#include "game/fighters/movement/fighter_rb_movement_handler.h"

#include "engine/template.h"

namespace game {

REGISTER_TYPE(FighterRbMovementHandler);

bool FighterRbMovementHandler::CanMove() const { return static_cast<bool>(RigidBody()); }

void FighterRbMovementHandler::ApplyVelocity(Vec2 velocity) {
  if (RigidBody() && RigidBody()->Type != engine::BodyType::Static) RigidBody()->SetVelocity(velocity);
}

Vec2 FighterRbMovementHandler::Velocity() const { return RigidBody() ? RigidBody()->Velocity() : Vec2(); }
void FighterRbMovementHandler::TeleportToPosition(Vec2 position) { Owner().SetPosition(position); }

void FighterRbMovementHandler::StopMovement() {
  if (RigidBody()) RigidBody()->SetVelocity({});
}

}  // namespace game
