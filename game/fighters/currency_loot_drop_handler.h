#pragma once

#include <vector>

#include "game/combat/effects/combat_effect.h"
#include "game/fighters/enemies/enemy_entity.h"

namespace game {

// What an enemy or a crate leaves behind.
class CurrencyLootDropHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void AddItemToRegisteredLoot(const std::string& itemId, int amount) {
    _itemsToLoot.push_back({itemId, amount});
  }
  void DropRegisteredLoot();
  // In at most ten drops, one after another.
  Routine DropRegisteredLootOverTimeHandler(Done onDropped);

 private:
  std::vector<ItemToLoot> _itemsToLoot;
};

// The same items in more pieces: at most ten, and first of what there is least of.
std::vector<ItemToLoot> SplitRegisteredLoot(const std::vector<ItemToLoot>& itemsToLoot);

}  // namespace game
