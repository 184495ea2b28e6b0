#pragma once

#include "engine/vec.h"

namespace game {

// What the player's hands want.
class PlayerInputsManager {
 public:
  virtual ~PlayerInputsManager() = default;
  virtual engine::Vec2 MovementInput() const = 0;
};

}  // namespace game
