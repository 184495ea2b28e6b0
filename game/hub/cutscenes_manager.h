#pragma once

#include <optional>

#include "engine/vec.h"

namespace game {

// Plays scenes with actors, on marked places.
class CutscenesManager {
 public:
  virtual ~CutscenesManager() = default;
  virtual bool IsCutsceneRunning() const = 0;
  virtual std::optional<engine::Vec2> GetWaypoint(int waypoint) const = 0;  // none for one that isn't here
};

}  // namespace game
