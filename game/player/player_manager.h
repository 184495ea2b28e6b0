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
#include "game/ui/framework/inputs_hold.h"

namespace game {

class FighterEntity;
class GearSystemController;
class InventoryController;
class LootableInventoryItemEntity;
class PetEntity;
class PetSkinConfig;
class PlayerBasicInputsUiHandler;
class PlayerBiElemConfigs;
class PlayerCombatInputsUiHandler;
class PlayerEntity;
class PlayerInRunHudHandler;
class PlayerPassivesConfig;
class RunSetupController;
class RunSpecificConfig;
class UnlockableMechanicConfig;
struct AttributeChange;
struct SerializableGearSystemState;
struct SerializableInventoryState;
struct SerializableOngoingRunState;

// What the end of a run adds to its loot.
struct PlayerLootBonus {
  Ref<engine::Sprite> Icon;
  float IncreasePercentage = 0;
};

// The player's side of everything that outlasts a room.
class PlayerManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _reviveUnlocker, _player, _playerPassivesConfig, _playerBiElemConfigs)

  const Ref<PlayerEntity>& Player() const { return _player; }

  void InitializePlayer();  // when the game is entered
  void InitializeForHub();
  void InitializeForNewRun(const RunSpecificConfig& runSpecifics);
  void RestoreCurrentRunState(const SerializableOngoingRunState& saved, const RunSetupController& runSetup);

  // A run that is reset ends for certain, whatever second chance is left.
  void OnPlayerDeath(bool isRunReset);

  InputsHold InputsWhileFallen;  // until he is asked, or rises, or the scene ends

  // For this run. Each can be used a number of times.
  std::vector<RunReviveConfig> AvailableReviveConfig;
  const RunReviveConfig* GetCurrentReviveConfig() const;  // null when none is left
  engine::OrderedMap<std::string, int>& UsedRevives() const;

  std::vector<PlayerLootBonus> ActiveLootBonuses;  // until the run has ended

  // What the run has brought so far.
  std::shared_ptr<InventoryController> InRunInventory;
  std::shared_ptr<GearSystemController> InRunGear;
  void ResetInRunInventory();
  void RestoreInRunInventory(const SerializableInventoryState& inventory,
                             const SerializableGearSystemState& gear);

  void PlayerEnteredRoom();
  engine::SafeAction<> OnPlayerEnteredRoom, OnPlayerExitedRoom;
  void SetPlayerPosition(Vec2 position);
  Routine PlayCelebrationAnimation();

  // While the screen shows them.
  Ref<PlayerInRunHudHandler> Hud;
  Ref<PlayerBasicInputsUiHandler> BasicInputsUi;
  Ref<PlayerCombatInputsUiHandler> CombatInputsUi;
  void ToggleButtons(bool isActive);
  engine::AssetRef<engine::SceneObject> GetPlayerSequenceUiPrefab() const;
  bool AutoAimEnabled = true;

  // What lies in the room and can be picked up. It enters and leaves the list by itself.
  std::vector<Ref<LootableInventoryItemEntity>> FloorItemsToLoot;

  const Ref<PlayerPassivesConfig>& PlayerPassiveConfig() const { return _playerPassivesConfig; }
  const Ref<game::PlayerBiElemConfigs>& PlayerBiElemConfigs() const { return _playerBiElemConfigs; }

  // The pet that follows the player. Without a place beside the player a new one takes that of the last.
  Ref<PetEntity> ActivePet;
  void EquipFollowerPet(const Ref<PetSkinConfig>& petConfig, std::optional<Vec2> distanceFromPlayer,
                        bool playPetSound);
  void UnequipFollowerPet() { EquipFollowerPet(nullptr, {}, false); }

  void OnCreated() override;
  void OnDestroyed() override { UnequipFollowerPet(); }

 private:
  Ref<UnlockableMechanicConfig> _reviveUnlocker;
  Ref<PlayerEntity> _player;
  Ref<PlayerPassivesConfig> _playerPassivesConfig;
  Ref<game::PlayerBiElemConfigs> _playerBiElemConfigs;

  bool _playerIsInitialized = false;
  engine::RoutineHandle _afterDeath;  // the screen that asks, or the end of the run
  mutable engine::OrderedMap<std::string, int> _usedRevivesOutsideRuns;

  void PlayerIsHit(const AttributeChange& change);
  Routine AskForRevive();
  Routine EndRunSoon(bool isRunReset);
};

// Null where nobody plays.
Ref<PlayerEntity> CurrentPlayer();
Ref<FighterEntity> CurrentPlayerFighter();

}  // namespace game
