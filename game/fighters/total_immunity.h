#pragma once

#include "game/fighters/fighter_entity.h"

namespace game {

// Keeps everything from a fighter while it exists: in a routine, however that ends.
class TotalImmunity {
 public:
  explicit TotalImmunity(FighterEntity& fighter)
      : _fighter(&fighter), _resets(fighter.HarmAuthorizer.Resets()) {
    fighter.HarmAuthorizer.GrantTotalImmunity();
  }
  ~TotalImmunity() {
    if (_fighter && _fighter->HarmAuthorizer.Resets() == _resets)
      _fighter->HarmAuthorizer.RevokeTotalImmunity();
  }
  TotalImmunity(const TotalImmunity&) = delete;
  TotalImmunity& operator=(const TotalImmunity&) = delete;

 private:
  Ref<FighterEntity> _fighter;
  int _resets;
};

}  // namespace game
