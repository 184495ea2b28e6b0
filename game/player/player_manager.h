#pragma once

#include <vector>

#include "engine/object.h"

namespace game {

class LootableInventoryItemEntity;
class PlayerBasicInputsUiHandler;
class PlayerEntity;

// The player's side of everything that outlasts a room.
class PlayerManager {
 public:
  virtual ~PlayerManager() = default;
  virtual engine::Ref<PlayerEntity> Player() const = 0;

  engine::Ref<PlayerBasicInputsUiHandler> BasicInputsUi;  // while the screen shows them
  bool AutoAimEnabled = true;

  // What lies in the room and can be picked up. It enters and leaves the list by itself.
  std::vector<engine::Ref<LootableInventoryItemEntity>> FloorItemsToLoot;
};

}  // namespace game
