#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"

namespace game {

class EnemyWavesConfig;
class InventoryItemTrackerConfig;
class RoomSetupConfig;
class RoomSetupPoolConfig;

// How the options of a room are chosen. There is no rule for Merchant: a merchant's room is an option of
// Other or RunPool.
enum class RoomDefinitionType { Treasure = 1, Other = 2, Merchant = 3, RunPool = 4 };

struct SpecificFightForcedEnemyWaveConfigs {
  AUTHORED(engine::None, Index, EnemyWaves)
  int Index = 0;  // of the sub-area's room, counted from 0 over all its rooms
  Ref<EnemyWavesConfig> EnemyWaves;
};

class RoomSetupPoolAndRewardAmount {
 public:
  AUTHORED(engine::None, _roomSetupRunPool, _minRewardsAmount, _maxRewardsAmount, _hasPriority)
  const Ref<RoomSetupPoolConfig>& RoomSetupRunPool() const { return _roomSetupRunPool; }
  int MinRewardsAmount() const { return _minRewardsAmount; }
  int MaxRewardsAmount() const { return _maxRewardsAmount; }
  bool HasPriority() const { return _hasPriority; }  // while it has something to give, no other is asked

 private:
  Ref<RoomSetupPoolConfig> _roomSetupRunPool;
  int _minRewardsAmount = 1, _maxRewardsAmount = 1;
  bool _hasPriority = false;
};

// One room, or none when its conditions aren't met. Its type decides which fields count.
class RoomDefinition {
 public:
  AUTHORED(engine::None, Type, _roomSetupRunPools, TreasureAmounts, RoomSetups, _otherTypeRewardsAmount,
           _requiresTracker, _requiredTracker, _blockedByTracker, _blockingTracker)

  RoomDefinitionType Type{};
  int TreasureAmounts = 0;
  std::vector<Ref<RoomSetupConfig>> RoomSetups;  // Other chooses among these

  const std::vector<RoomSetupPoolAndRewardAmount>& RoomSetupRunPools() const { return _roomSetupRunPools; }
  int OtherTypeRewardsAmount() const { return _otherTypeRewardsAmount; }
  bool CanBePicked() const;  // with what the player owns now; asked for Other only
  bool CanHoldMerchant() const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const;

 private:
  std::vector<RoomSetupPoolAndRewardAmount> _roomSetupRunPools;
  int _otherTypeRewardsAmount = 1;
  bool _requiresTracker = false;
  Ref<InventoryItemTrackerConfig> _requiredTracker;
  bool _blockedByTracker = false;
  Ref<InventoryItemTrackerConfig> _blockingTracker;
};

// Its rooms come in any order.
struct RoomsGroup {
  AUTHORED(engine::None, RoomsDefinitions)
  std::vector<RoomDefinition> RoomsDefinitions;
};

// The rooms of a sub-area, group after group.
class RunRoomGroupsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, ForcedEnemyWaves, RoomsGroups)
  // For fights that leave nothing to chance.
  std::vector<SpecificFightForcedEnemyWaveConfigs> ForcedEnemyWaves;
  std::vector<RoomsGroup> RoomsGroups;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
