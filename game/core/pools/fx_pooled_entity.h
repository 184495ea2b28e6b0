#pragma once

#include "game/core/pools/generic_pooled_entity.h"

namespace game {

// A particle effect that returns to its pool by itself, after a time or when somebody switches it off. Its
// particle systems begin anew each time.
class FxPooledEntity : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity, deactivateAfterTime)

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override { ReleaseIfSwitchedOff(); }

 private:
  float deactivateAfterTime = -1;  // in seconds; below 0 it stays until it is switched off
};

}  // namespace game
