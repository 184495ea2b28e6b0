#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

// Where a game begins that is to begin elsewhere than at the title, as scripts and tests want it. Builds what
// the player has and his character, and goes there: or into the run that he left in the middle.
class Shortcut : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnStarted() override { StartRoutine(Take()); }

 private:
  Routine Take();
  static Routine LoadProgress();
};

}  // namespace game
