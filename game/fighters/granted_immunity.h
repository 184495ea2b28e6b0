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
  ~GrantedImmunity() { Revoke(_harms); }
  GrantedImmunity(const GrantedImmunity&) = delete;
  GrantedImmunity& operator=(const GrantedImmunity&) = delete;

  bool GiveBack(FighterHarmType harm) {  // before its time, if it still keeps this one
    auto held = std::ranges::find(_harms, harm);
    if (held == _harms.end()) return false;
    _harms.erase(held);
    Revoke({&harm, 1});
    return true;
  }

 private:
  Ref<FighterEntity> _fighter;
  int _resets;
  std::vector<FighterHarmType> _harms;

  void Revoke(FighterHarmAuthorizer::Harms harms) const {
    if (_fighter && _fighter->HarmAuthorizer.Resets() == _resets)
      _fighter->HarmAuthorizer.RevokeHarmImmunity(harms);
  }
};

}  // namespace game
