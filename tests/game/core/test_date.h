#pragma once

#include "engine/clock.h"

namespace game {

// The player's clock, for as long as this exists: the same in every run, and the test's to set.
struct TestDate {
  TestDate() {
    engine::GameClock.localNow = [this] { return now; };
  }
  ~TestDate() { engine::GameClock.localNow = nullptr; }
  TestDate(const TestDate&) = delete;

  engine::DateTime now{2024, 5, 8, 12};  // a Wednesday
};

}  // namespace game
