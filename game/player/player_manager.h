#pragma once

#include <vector>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class LootableInventoryItemEntity;
class PlayerBasicInputsUiHandler;
class PlayerEntity;

// The player's side of everything that outlasts a room.
class PlayerManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _player)

  const Ref<PlayerEntity>& Player() const { return _player; }
  void OnPlayerDeath(bool isRunReset);

  Ref<PlayerBasicInputsUiHandler> BasicInputsUi;  // while the screen shows them
  bool AutoAimEnabled = true;

  // What lies in the room and can be picked up. It enters and leaves the list by itself.
  std::vector<Ref<LootableInventoryItemEntity>> FloorItemsToLoot;

  void OnCreated() override;

 private:
  Ref<PlayerEntity> _player;
  Routine StandUpAgain();
};

}  // namespace game
