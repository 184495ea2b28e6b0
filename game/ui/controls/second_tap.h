#pragma once

#include "engine/clock.h"

namespace game {

// Who taps twice may hit with the second tap what wasn't there at the first. Whatever can't be taken back
// doesn't listen to that.
class SecondTap {
 public:
  void Expect() { _until = engine::GameClock.realNow + Longest; }
  bool IsExpected() const { return engine::GameClock.realNow < _until; }

 private:
  static constexpr double Longest = 0.4;
  double _until = 0;
};

}  // namespace game
