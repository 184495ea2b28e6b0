#pragma once

#include <optional>

#include "engine/navigation/nav_agent.h"
#include "game/core/engine_types.h"

namespace game {

// Remembers where an agent was sent, so that it can be sent in every frame: the agent hears of a new place at
// once, and of the same one only now and then.
class NavDestination {
 public:
  void Send(engine::NavAgent& agent, Vec2 destination) {
    bool isNew = !_last || Distance(*_last, destination) > Tolerance;
    if (!isNew && WasJustSent()) return;
    agent.SetDestination(destination);
    _last = destination;
    _nextUpdate = engine::GameClock.now + TimeBetweenUpdates;
  }
  bool WasJustSent() const { return engine::GameClock.now < _nextUpdate; }
  void Forget() { _last.reset(); }

 private:
  static constexpr float Tolerance = 0.1f;  // units
  static constexpr double TimeBetweenUpdates = 0.5;
  std::optional<Vec2> _last;
  double _nextUpdate = 0;
};

}  // namespace game
