#pragma once

#include <cstdint>
#include <functional>

#include "engine/date_time.h"

namespace engine {

// The three times of the game: game time stands still when the game is paused, real time never does, and the
// local date is what the player's own clock shows. The frame loop advances the first two.
struct Clock {
  static constexpr float PhysicsStep = 0.02f, LongestDelta = 0.1f;

  uint64_t frame = 0, pass = 0;  // a pass is one visit of the routines of one phase
  double now = 0, realNow = 0;   // seconds since the start
  float delta = 0, realDelta = 0;
  float scale = 1;  // of game time; 0 stops it

  uint64_t step = 0;        // counts the physics steps
  bool isStepping = false;  // one is under way
  float sinceStep = 0;      // what has passed since the last, in parts of a step

  DateTime LocalNow() const { return localNow ? localNow() : DeviceNow(); }
  std::function<DateTime()> localNow;  // set by tests and the driver; empty is the device's own

  static DateTime DeviceNow();
  static DateTime DeviceUtcNow();
};
inline Clock GameClock;

}  // namespace engine
