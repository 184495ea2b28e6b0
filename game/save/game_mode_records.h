#pragma once

#include "game/save/mission_records.h"

// The modes beside the main run, and the rewards that come with time. All times are raw ticks: their owners
// turn them into dates.

namespace game {

struct SerializableFractureLevelState {
  SerializableMissionsById Missions;
  SAVED(Missions)
};
struct SerializableFractureModeState {
  std::vector<SerializableFractureLevelState> Levels;
  SAVED(Levels)
};

struct SerializableEventModeState {
  SerializableMissionsById EventProgressionMissions;
  SerializableAchievementsState EventAchievements;
  SAVED(EventProgressionMissions, EventAchievements)
};

struct SerializableBiWeeklyEventState {
  int64_t LastUpdateTime = 0;
  SerializableAchievementsState Missions;
  SAVED(LastUpdateTime, Missions)
};

struct SerializableIdleRewardsRewardTypeState {
  int64_t LastClaimTime = 0;
  SAVED(LastClaimTime)
};
struct SerializableIdleRewardsState {
  int64_t LastClaimTime = 0;
  int32_t UsedRewardBoostsAmount = 0;  // since the last daily reset
  int64_t LastRewardBoostUseTime = 0;
  // By the id of the item that they give.
  engine::OrderedMap<std::string, SerializableIdleRewardsRewardTypeState> RewardTypes;
  SAVED(LastClaimTime, UsedRewardBoostsAmount, LastRewardBoostUseTime, RewardTypes)
};

struct SerializableBattlePassRewardState {
  bool IsRewardClaimed = false;
  SAVED(IsRewardClaimed)
};
struct SerializableBattlePassLevelState {
  std::vector<SerializableBattlePassRewardState> FreeRewards;
  std::vector<SerializableBattlePassRewardState> PremiumRewards;
  SAVED(FreeRewards, PremiumRewards)
};
struct SerializableBattlePassState {
  int32_t Season = 0;
  std::vector<SerializableBattlePassLevelState> Levels;
  SAVED(Season, Levels)
};

}  // namespace game
