#pragma once

#include <vector>

#include "game/fighters/fighter_entity.h"

namespace game {

// Keeps harms from a fighter while it exists, however that ends.
class GrantedImmunity {
 public:
  GrantedImmunity(FighterEntity& fighter, FighterHarmAuthorizer::Harms harms)
      : _fighter(&fighter), _resets(fighter.HarmAuthorizer.Resets()), _harms(harms.begin(), harms.end()) {
    fighter.HarmAuthorizer.GrantHarmImmunity(_harms);
  }
  ~GrantedImmunity() {
    if (_fighter && _fighter->HarmAuthorizer.Resets() == _resets)
      _fighter->HarmAuthorizer.RevokeHarmImmunity(_harms);
  }
  GrantedImmunity(const GrantedImmunity&) = delete;
  GrantedImmunity& operator=(const GrantedImmunity&) = delete;

 private:
  Ref<FighterEntity> _fighter;
  int _resets;
  std::vector<FighterHarmType> _harms;
};

}  // namespace game
