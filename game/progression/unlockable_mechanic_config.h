#pragma once

#include <string>

#include "engine/assets.h"

namespace game {

// A part of the game that the player reaches only later.
class UnlockableMechanicConfig : public engine::Asset {
 public:
  virtual bool IsUnlocked() const = 0;
  virtual std::string ObjectiveDescription() const = 0;  // what to do for it; may be empty
};

}  // namespace game
