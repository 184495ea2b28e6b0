#pragma once

#include <vector>

#include "game/fighters/fighter_entity.h"

namespace game {

// Keeps a fighter from some actions while it exists, however that ends.
class ActionBlock {
 public:
  ActionBlock(FighterEntity& fighter, const std::vector<FighterActionType>& actions,
              ActionBlockerOrigin origin = ActionBlockerOrigin::External)
      : _fighter(&fighter), _origin(origin) {
    for (auto action : actions) {
      _blocked.push_back({action, fighter.ActionsAuthorizer.Resets(origin, action)});
      fighter.ActionsAuthorizer.AddActionBlockers(origin, {action});
    }
  }
  // What is blocked after a reset was blocked by others.
  ~ActionBlock() {
    if (!_fighter) return;
    auto& authorizer = _fighter->ActionsAuthorizer;
    for (auto [action, resets] : _blocked)
      if (authorizer.Resets(_origin, action) == resets) authorizer.RemoveActionBlockers(_origin, {action});
  }
  ActionBlock(const ActionBlock&) = delete;
  ActionBlock& operator=(const ActionBlock&) = delete;

 private:
  struct Blocked {
    FighterActionType Action;
    int Resets;  // that there had been before
  };
  Ref<FighterEntity> _fighter;
  ActionBlockerOrigin _origin;
  std::vector<Blocked> _blocked;
};

}  // namespace game
