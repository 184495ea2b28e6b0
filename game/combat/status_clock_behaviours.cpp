#include "game/combat/status_clock_behaviours.h"

#include "engine/template.h"

namespace game {

REGISTER_TYPE(ApplyAtStartStatusBehaviour);

Routine ApplyAtStartStatusBehaviour::ExecuteBehaviour() {
  ApplyEffectsToRegisteredTarget();
  co_return;
}

}  // namespace game
