#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/event.h"

namespace game {

// Calls back once when the player's own clock reaches a moment. A restart of the app forgets what is pending.
class TimedEventsManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  // A moment that has passed already fires in the next frame.
  void RegisterTimedEvent(engine::DateTime eventTime, engine::Handler<> eventBehaviour);

  void OnStarted() override;
  void OnUpdate() override;

 private:
  struct TimedEvent {
    engine::DateTime EventTime;
    engine::Handler<> EventBehaviour;
  };
  std::vector<TimedEvent> _events;
};

}  // namespace game
