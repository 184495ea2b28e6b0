#pragma once

#include <vector>

#include "game/core/chance/deterministic_random.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/fighters/enemies/enemy_types.h"
#include "game/player/run_revive_config.h"
#include "game/run/merchant_config.h"
#include "game/run/run_room_groups_config.h"
#include "game/run/upgrades/run_random_upgrades_config.h"

// How a run is built: areas, one after another, each cut into sub-areas, and these into groups of rooms.

namespace game {

class EnemyArchetype;
class InventoryItemResourceConfig;
class InventoryItemTrackerConfig;
class RoomSetupPoolConfig;

class AllowedEnemyType {
 public:
  AUTHORED(engine::None, _enemyType, _startingRoomIndex)
  game::EnemyType EnemyType() const { return _enemyType; }
  int StartingRoomIndex() const { return _startingRoomIndex; }  // among the sub-area's fights

 private:
  game::EnemyType _enemyType = game::EnemyType::AreaSmall;
  int _startingRoomIndex = 0;
};

class EnemyWeightConfig {
 public:
  AUTHORED(engine::None, _baseValue, _increaseByRoom)
  int GenerateWeightConfig(int currentRoom) const { return _baseValue + currentRoom * _increaseByRoom; }

 private:
  int _baseValue = 0, _increaseByRoom = 0;
};

// What a fight's enemies carry, all together.
class EnemiesLootConfigPerRoom {
 public:
  AUTHORED(engine::None, _rewardConfig, _rewardAmount)
  const Ref<InventoryItemResourceConfig>& RewardConfig() const { return _rewardConfig; }
  const MinMaxValue& RewardAmount() const { return _rewardAmount; }

 private:
  Ref<InventoryItemResourceConfig> _rewardConfig;
  MinMaxValue _rewardAmount;
};

// Whom a sub-area sends. Weights are those of enemy archetypes, for the lowest ascension.
class RunSubAreaConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _enemiesLevel, _allowedEnemyTypes, _enemiesTotalWeightPerRoom, _enemiesWavesWeight,
           _enemiesWeightBeforeRespawn, _enemiesLootConfig, _lootsLevel)

  const MinMaxValue& EnemiesLevel() const { return _enemiesLevel; }  // of its first and of its last fight
  const std::vector<AllowedEnemyType>& AllowedEnemyTypes() const { return _allowedEnemyTypes; }
  const EnemyWeightConfig& EnemiesTotalWeightPerRoom() const { return _enemiesTotalWeightPerRoom; }
  int EnemiesWavesWeight() const { return _enemiesWavesWeight; }
  int EnemiesWeightBeforeRespawn() const { return _enemiesWeightBeforeRespawn; }  // the next wave comes then
  const std::vector<EnemiesLootConfigPerRoom>& EnemiesLootConfig() const { return _enemiesLootConfig; }
  int LootsLevel() const { return _lootsLevel; }  // of skills and affixes that are found there

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  MinMaxValue _enemiesLevel;
  std::vector<AllowedEnemyType> _allowedEnemyTypes;
  EnemyWeightConfig _enemiesTotalWeightPerRoom;
  int _enemiesWavesWeight = 0, _enemiesWeightBeforeRespawn = 0;
  std::vector<EnemiesLootConfigPerRoom> _enemiesLootConfig;
  int _lootsLevel = 0;
};

class SubAreaConfig {
 public:
  AUTHORED(engine::None, _config, _roomGroups)
  const Ref<RunSubAreaConfig>& Config() const { return _config; }
  const Ref<RunRoomGroupsConfig>& RoomGroups() const { return _roomGroups; }

 private:
  Ref<RunSubAreaConfig> _config;
  Ref<RunRoomGroupsConfig> _roomGroups;
};

class RunAreaCommonConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _merchantGoldRewardAmount, _shardsRewardAmount, _generateSchool, _schoolsAmount,
           _isLastBossArea, _skipIfTracker)

  int MerchantGoldRewardAmount() const { return _merchantGoldRewardAmount; }
  int ShardsRewardAmount() const { return _shardsRewardAmount; }  // of a whole room
  bool GenerateSchool() const { return _generateSchool; }
  int SchoolsAmount() const { return _schoolsAmount; }
  bool IsLastBossArea() const { return _isLastBossArea; }
  const Ref<InventoryItemTrackerConfig>& SkipIfTracker() const { return _skipIfTracker; }

 private:
  int _merchantGoldRewardAmount = 0, _shardsRewardAmount = 0;
  bool _generateSchool = true;
  int _schoolsAmount = 1;
  bool _isLastBossArea = false;
  Ref<InventoryItemTrackerConfig> _skipIfTracker;  // who owns it is spared the area
};

class RunAreaConfig {
 public:
  AUTHORED(engine::None, _commonConfig, _subAreas)
  const Ref<RunAreaCommonConfig>& CommonConfig() const { return _commonConfig; }
  const std::vector<SubAreaConfig>& SubAreas() const { return _subAreas; }

 private:
  Ref<RunAreaCommonConfig> _commonConfig;
  std::vector<SubAreaConfig> _subAreas;
};

// What holds for a whole run, and for many kinds of runs.
class RunBlueprintCommonConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _treasureRoomsAmount, _hiddenRewardObject, _treasureRoomRewardPool, _merchantGold,
           _merchantConfig, _alchemistConfig, _globalEnemyArchetypes,
           _additionalEnemyHpPercentPerScalingLevel, _additionalEnemyHpPercentPerLevelAfterMax,
           _fountainHealAmount, _potionHealAmount, _heartHpIncreaseAmount, _standardReviveConfig,
           _randomUpgradesConfig)

  int TreasureRoomsAmount() const { return _treasureRoomsAmount; }
  const engine::AssetRef<engine::SceneObject>& HiddenRewardObject() const { return _hiddenRewardObject; }
  const Ref<RoomSetupPoolConfig>& TreasureRoomRewardPool() const { return _treasureRoomRewardPool; }
  const Ref<InventoryItemResourceConfig>& MerchantGold() const { return _merchantGold; }
  const game::MerchantConfig& MerchantConfig() const { return _merchantConfig; }
  const game::AlchemistConfig& AlchemistConfig() const { return _alchemistConfig; }
  const std::vector<Ref<EnemyArchetype>>& GlobalEnemyArchetypes() const { return _globalEnemyArchetypes; }
  const std::vector<float>& AdditionalEnemyHpPercentPerScalingLevel() const {
    return _additionalEnemyHpPercentPerScalingLevel;
  }
  float AdditionalEnemyHpPercentPerLevelAfterMax() const { return _additionalEnemyHpPercentPerLevelAfterMax; }
  int FountainHealAmount() const { return _fountainHealAmount; }
  int PotionHealAmount() const { return _potionHealAmount; }
  int HeartHpIncreaseAmount() const { return _heartHpIncreaseAmount; }
  const RunReviveConfig& StandardReviveConfig() const { return _standardReviveConfig; }
  const RunRandomUpgradesConfig& RandomUpgradesConfig() const { return _randomUpgradesConfig; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  int _treasureRoomsAmount = 0;  // of all definitions of such rooms, so many become one
  engine::AssetRef<engine::SceneObject> _hiddenRewardObject;  // on a door that keeps its secret
  Ref<RoomSetupPoolConfig> _treasureRoomRewardPool;
  Ref<InventoryItemResourceConfig> _merchantGold;
  game::MerchantConfig _merchantConfig;
  game::AlchemistConfig _alchemistConfig;
  std::vector<Ref<EnemyArchetype>> _globalEnemyArchetypes;      // at home in every biome
  std::vector<float> _additionalEnemyHpPercentPerScalingLevel;  // by the enemy's level
  float _additionalEnemyHpPercentPerLevelAfterMax = 0;
  int _fountainHealAmount = 0, _potionHealAmount = 0, _heartHpIncreaseAmount = 0;  // percents of all health
  RunReviveConfig _standardReviveConfig;
  RunRandomUpgradesConfig _randomUpgradesConfig;
};

class RunBlueprintConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, _commonConfig, _areasConfig)
  const Ref<RunBlueprintCommonConfig>& CommonConfig() const { return _commonConfig; }
  const std::vector<RunAreaConfig>& AreasConfig() const { return _areasConfig; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<RunBlueprintCommonConfig> _commonConfig;
  std::vector<RunAreaConfig> _areasConfig;
};

class RunBlueprintsConfigDataTable : public CompleteDataTable<RunBlueprintConfig> {};

}  // namespace game
