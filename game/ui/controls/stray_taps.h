#pragma once

#include "engine/clock.h"

namespace game {

// Who taps twice, or goes on tapping, may hit what wasn't there at first. Whatever can't be taken back
// ignores taps in its first moment; then whoever still taps means it.
class StrayTaps {
 public:
  void Expect(double seconds = 0.4) { _until = engine::GameClock.realNow + seconds; }
  bool IsOne() const { return engine::GameClock.realNow < _until; }

 private:
  double _until = 0;
};

}  // namespace game
