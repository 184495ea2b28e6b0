#pragma once

#include <functional>

#include "engine/component.h"

namespace game {

// Small waits that end in an action. Start them on the component that they belong to, and they end with it.
// Waits for a condition with a time limit are engine::UntilOrSeconds and UntilOrRealSeconds.
class CoroutineUtils : public engine::Component {
 public:
  AUTHORED(engine::Component)
  using Action = std::function<void()>;
  using Condition = std::function<bool()>;

  static engine::Routine DoAfterDelay(Action action, float delay);          // of game time
  static engine::Routine DoAfterDelayRealtime(Action action, float delay);  // also while the game is paused
  static engine::Routine DoAfterCondition(Action action, Condition condition);  // at once when it holds
  static engine::Routine DoAtEndOfFrame(Action action);
  static engine::Routine DoNextFrame(Action action);

  // Runs what has to outlive its scene; null once the app is quitting.
  static CoroutineUtils* Instance();
};

}  // namespace game
