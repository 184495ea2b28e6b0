#pragma once

#include "game/combat/status_behaviour.h"

// Behaviours that go by time.

namespace game {

class ApplyAtStartStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour)

 protected:
  Routine ExecuteBehaviour() override;
};

}  // namespace game
