#pragma once

#include "engine/date_time.h"
#include "engine/event.h"
#include "game/run/run_components_config.h"

namespace game {

struct BiWeeklyEventConfig {
  AUTHORED(engine::None, RunComponents)
  RunComponentsConfig RunComponents;
};

// Runs that take turns, each for some days.
class BiWeeklyEventsController : public engine::Object {
 public:
  virtual const BiWeeklyEventConfig& GetCurrentEventConfig() = 0;
  virtual engine::Duration GetRemainingTimeForCurrentEvent() const = 0;
};

}  // namespace game
