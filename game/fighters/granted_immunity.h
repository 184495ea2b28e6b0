#pragma once

#include <algorithm>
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
    if (Holds()) _fighter->HarmAuthorizer.RevokeHarmImmunity(_harms);
  }
  GrantedImmunity(const GrantedImmunity&) = delete;
  GrantedImmunity& operator=(const GrantedImmunity&) = delete;

  bool GiveUp(FighterHarmType harm) {  // before the others; false when it doesn't keep that one away
    auto kept = std::ranges::find(_harms, harm);
    if (!Holds() || kept == _harms.end()) return false;
    _harms.erase(kept);
    _fighter->HarmAuthorizer.RevokeHarmImmunity(harm);
    return true;
  }

 private:
  Ref<FighterEntity> _fighter;
  int _resets;
  std::vector<FighterHarmType> _harms;

  bool Holds() const { return _fighter && _fighter->HarmAuthorizer.Resets() == _resets; }
};

}  // namespace game
