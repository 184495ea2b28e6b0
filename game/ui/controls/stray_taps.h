#pragma once

#include "engine/clock.h"

namespace game {

// Who taps twice, or goes on tapping, may hit what wasn't there at first. Whatever can't be taken back hears
// a finger only once it has rested.
class StrayTaps {
 public:
  void Expect() { _until = engine::GameClock.realNow + Rest; }
  bool IsOne() {
    bool isOne = engine::GameClock.realNow < _until;
    if (isOne) Expect();
    return isOne;
  }

 private:
  static constexpr double Rest = 0.4;  // seconds of real time
  double _until = 0;
};

}  // namespace game
