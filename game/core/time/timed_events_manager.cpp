#include "game/core/time/timed_events_manager.h"

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"

namespace game {

REGISTER_TYPE(TimedEventsManager);

void TimedEventsManager::OnStarted() { Managers::TimedEvents = this; }

void TimedEventsManager::RegisterTimedEvent(engine::DateTime eventTime, engine::Handler<> eventBehaviour) {
  _events.push_back({eventTime, std::move(eventBehaviour)});
}

void TimedEventsManager::OnUpdate() {
  TimeUtils::NoteToday();
  if (_events.empty()) return;
  engine::DateTime now = engine::GameClock.LocalNow();
  // What a callback registers waits for the next frame: it may be due at once, again and again.
  for (size_t i = 0, left = _events.size(); left > 0; --left) {
    if (_events[i].EventTime > now) {
      ++i;
      continue;
    }
    // Removed first: one that throws must neither fire again nor block the others.
    auto behaviour = std::move(_events[i].EventBehaviour);
    _events.erase(_events.begin() + i);
    if (!behaviour.IsDead()) engine::Guarded(this, "a timed event", behaviour);
  }
}

}  // namespace game
