#pragma once

#include "game/save/run_records.h"

namespace game {

// Draws the choices between two rooms.
class RunRandomUpgradesController {
 public:
  virtual ~RunRandomUpgradesController() = default;
  virtual SerializableRunRandomUpgradesState ToSerializable() const = 0;
};

}  // namespace game
