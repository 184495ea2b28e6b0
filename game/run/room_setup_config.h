#pragma once

#include <string>
#include <vector>

#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/core/terms/room_type.h"
#include "game/run/room_reward_config.h"

namespace game {

class BossFightConfig;
class InventoryItemTrackerConfig;

// How a door shows what waits behind it. Its key also tells analytics which room it was.
class RoomModelConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _hideRewardOnDoor, _doorRewardObject)
  bool HideRewardOnDoor() const { return _hideRewardOnDoor; }  // from whoever can't see treasure rooms
  const engine::AssetRef<engine::SceneObject>& DoorRewardObject() const { return _doorRewardObject; }

 private:
  bool _hideRewardOnDoor = false;
  engine::AssetRef<engine::SceneObject> _doorRewardObject;
};

// A room that a run can offer behind a door. Two with the same id are the same.
class RoomSetupConfig : public IdentifiedConfig {
 public:
  enum class RunConditionType { None = 0, BiElem = 1 };

  AUTHORED(IdentifiedConfig, _isPriority, _roomType, _forcedBoss, _forceRoomModel, _forcedRoom,
           _forcedRoomDoubleExit, _rewards, _model, _hasRoomEntranceCutscene, _skipNormalRoomEntrance,
           _roomEntranceCutscene, _hasDifferentFirstTimeCutscene, _firstTimeCutscene,
           _hasSeenFirstTimeCutsceneTracker, _requiresUmc, _umcRequired, _runConditionType)

  bool IsUnlocked() const;  // asked when a run draws it from a pool, and only then
  bool IsPriority() const { return _isPriority; }
  game::RoomType RoomType() const { return _roomType; }
  bool IsFight() const { return _roomType == RoomType::Fight || _roomType == RoomType::Boss; }
  const Ref<BossFightConfig>& ForcedBoss() const { return _forcedBoss; }  // else that of the biome

  // A layout of its own, in place of one of the biome.
  bool ForceRoomModel() const { return _forceRoomModel; }
  const engine::AssetRef<engine::SceneObject>& ForcedRoom() const { return _forcedRoom; }
  const engine::AssetRef<engine::SceneObject>& ForcedRoomDoubleExit() const { return _forcedRoomDoubleExit; }

  const std::vector<RoomRewardConfig>& Rewards() const { return _rewards; }  // once it is cleared
  const Ref<RoomModelConfig>& Model() const { return _model; }

  bool HasRoomEntranceCutscene() const { return _hasRoomEntranceCutscene; }
  bool SkipRoomEntranceCutscene() const { return _hasRoomEntranceCutscene && _skipNormalRoomEntrance; }
  Ref<CutsceneConfig> GetCutsceneToPlay() const;  // none when there is none
  bool HasCutsceneWithOwnMusic() const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

  friend bool operator==(const RoomSetupConfig& a, const RoomSetupConfig& b) { return a.Id() == b.Id(); }

 private:
  bool _isPriority = false;  // drawn before the others, and kept when a room has too many options
  game::RoomType _roomType = game::RoomType::Starting;
  Ref<BossFightConfig> _forcedBoss;
  bool _forceRoomModel = false;
  engine::AssetRef<engine::SceneObject> _forcedRoom, _forcedRoomDoubleExit;  // by the number of exits
  std::vector<RoomRewardConfig> _rewards;
  Ref<RoomModelConfig> _model;
  bool _hasRoomEntranceCutscene = false, _skipNormalRoomEntrance = false;
  engine::AssetRef<CutsceneConfig> _roomEntranceCutscene;
  bool _hasDifferentFirstTimeCutscene = false;
  engine::AssetRef<CutsceneConfig> _firstTimeCutscene;
  Ref<InventoryItemTrackerConfig> _hasSeenFirstTimeCutsceneTracker;
  bool _requiresUmc = false;
  Ref<UnlockableMechanicConfig> _umcRequired;
  RunConditionType _runConditionType = RunConditionType::None;
};

class RoomSetupPoolConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, PoolEntries)
  const std::string& Id() const { return AssetName(); }
  std::vector<Ref<RoomSetupConfig>> PoolEntries;
};

class RoomSetupsDataTable : public CompleteDataTable<RoomSetupConfig> {};

}  // namespace game
