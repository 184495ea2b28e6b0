#pragma once

#include "engine/clock.h"

namespace game {

// Whatever opens below a finger that still taps on something else hears it once it has rested.
class StrayTaps {
 public:
  void Expect() { _until = engine::GameClock.realNow + Rest; }
  bool IsOne() {
    bool isOne = engine::GameClock.realNow < _until;
    if (isOne) Expect();
    return isOne;
  }

 private:
  static constexpr double Rest = 0.6;  // seconds of real time
  double _until = 0;
};

}  // namespace game
