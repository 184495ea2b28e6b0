#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "game/core/engine_types.h"
#include "game/player/run_revive_config.h"

namespace game {

class GearSystemController;
class InventoryController;
class LootableInventoryItemEntity;
class PlayerBiElemConfigs;
class PlayerBasicInputsUiHandler;
class PetEntity;
class PetSkinConfig;
class PlayerEntity;

// What the end of a run adds to its loot.
struct PlayerLootBonus {
  Ref<engine::Sprite> Icon;
  float IncreasePercentage = 0;
};

// The player's side of everything that outlasts a room.
class PlayerManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _player, _playerBiElemConfigs)

  const Ref<PlayerEntity>& Player() const { return _player; }
  void OnPlayerDeath(bool isRunReset);

  // For this run. Each can be used a number of times.
  std::vector<RunReviveConfig> AvailableReviveConfig;
  const RunReviveConfig* GetCurrentReviveConfig() const;  // null when none is left

  std::vector<PlayerLootBonus> ActiveLootBonuses;  // until the run has ended

  // What the run has brought so far.
  std::shared_ptr<InventoryController> InRunInventory;
  std::shared_ptr<GearSystemController> InRunGear;

  engine::SafeAction<> OnPlayerEnteredRoom, OnPlayerExitedRoom;

  Ref<PlayerBasicInputsUiHandler> BasicInputsUi;  // while the screen shows them
  bool AutoAimEnabled = true;

  // What lies in the room and can be picked up. It enters and leaves the list by itself.
  std::vector<Ref<LootableInventoryItemEntity>> FloorItemsToLoot;

  const Ref<game::PlayerBiElemConfigs>& PlayerBiElemConfigs() const { return _playerBiElemConfigs; }

  // The pet that follows the player. Without a place beside the player a new one takes that of the last.
  Ref<PetEntity> ActivePet;
  void EquipFollowerPet(const Ref<PetSkinConfig>& petConfig, std::optional<Vec2> distanceFromPlayer,
                        bool playPetSound);
  void UnequipFollowerPet() { EquipFollowerPet(nullptr, {}, false); }

  void OnCreated() override;
  void OnDestroyed() override { UnequipFollowerPet(); }

 private:
  Ref<PlayerEntity> _player;
  Ref<game::PlayerBiElemConfigs> _playerBiElemConfigs;
  std::map<std::string, int> _usedRevives;
  Routine StandUpAgain();
};

}  // namespace game
