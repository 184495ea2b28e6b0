#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"
#include "game/core/terms/fighter_direction_type.h"

namespace game {

class FighterEntity;

// Where a fighter looks, and its weapon points.
class FighterDirectionHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)

  Vec2 CurrentDirection() const { return _currentDirection; }  // of length 1; zero before the first look
  FighterDirectionType CurrentDirectionType() const { return _currentDirectionType; }

  // At once, or with the next animation.
  void LookInDirection(Vec2 direction, bool instant);
  void LookInDirection(FighterDirectionType direction, bool instant);
  void LookAt(const FighterEntity& target, bool instant);
  void Rotate(float degrees, bool instant);
  void RotateWeapon();

  void OnCreated() override;
  void OnLateUpdate() override { RotateWeapon(); }

 private:
  Ref<FighterEntity> _fighter;
  Vec2 _currentDirection;
  FighterDirectionType _currentDirectionType = FighterDirectionType::Down;
  bool IsLooking() const { return _currentDirection != Vec2(); }
};

}  // namespace game
