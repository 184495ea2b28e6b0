#include "game/fighters/movement/fighter_direction_handler.h"

#include "engine/template.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"

namespace game {

REGISTER_TYPE(FighterDirectionHandler);

void FighterDirectionHandler::OnCreated() { _fighter = Owner().FindInParents<FighterEntity>(); }

void FighterDirectionHandler::LookInDirection(Vec2 direction, bool instant) {
  _currentDirection = direction.Normalized();
  if (IsLooking()) _currentDirectionType = MiscMath::DirectionFromVector(_currentDirection);
  if (!instant) return;
  RotateWeapon();
  if (_fighter && _fighter->Animations) _fighter->Animations->UpdateVelocityAndDirection();
}

void FighterDirectionHandler::LookInDirection(FighterDirectionType direction, bool instant) {
  LookInDirection(MiscMath::VectorFromDirection(direction), instant);
}

void FighterDirectionHandler::LookAt(const FighterEntity& target, bool instant) {
  LookInDirection(target.Torso() - _fighter->Torso(), instant);
}

void FighterDirectionHandler::Rotate(float degrees, bool instant) {
  LookInDirection(_currentDirection.Rotated(degrees), instant);
}

void FighterDirectionHandler::RotateWeapon() {
  if (IsLooking() && _fighter && _fighter->WeaponContainer)
    _fighter->WeaponContainer->SetRotation(MiscMath::AngleFromDown(_currentDirection));
}

}  // namespace game
