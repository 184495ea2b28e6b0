#pragma once

#include "game/combat/effects/applier_context.h"

namespace game {

// A battle pet that the player owns.
class BattlePetController : public ICombatEffectsApplier {
 public:
  virtual int CurrentStarLevel() const = 0;
};

}  // namespace game
