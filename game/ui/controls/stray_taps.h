#pragma once

#include "engine/clock.h"
#include "engine/routine.h"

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

// Ends as soon as the player's hands have rested for that long. Whoever still fights, or taps on, hasn't seen
// what he is asked.
engine::Routine HandsAtRest(double seconds);

}  // namespace game
