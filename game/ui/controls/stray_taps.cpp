#include "game/ui/controls/stray_taps.h"

#include "engine/input/input.h"

namespace game {

using namespace engine;

Routine HandsAtRest(double seconds) {
  constexpr double LongestStroke = 2;  // whoever holds on for longer has only left his hand there
  const auto& input = Input::Current();
  double held = 0;
  for (double since = GameClock.realNow; GameClock.realNow < since + seconds; co_await NextFrame()) {
    held = input.IsAnythingHeld() ? held + GameClock.realDelta : 0;
    if (input.WasAnythingPressed() || (held > 0 && held < LongestStroke)) since = GameClock.realNow;
  }
}

}  // namespace game
