#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

// Stands in the first scene of all: prepares what every later one relies on, and lives as long as the game.
class GlobalInitialization : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnCreated() override;
  void OnStarted() override;

 private:
  Routine LoadIntro();
};

}  // namespace game
