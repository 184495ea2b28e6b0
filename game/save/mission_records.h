#pragma once

#include "game/save/bytes.h"

namespace game {

struct SerializableMissionState {
  int32_t CurrentProgress = 0;
  bool AreRewardsClaimed = false;
  SAVED(CurrentProgress, AreRewardsClaimed)
};
using SerializableMissionsById = engine::OrderedMap<std::string, SerializableMissionState>;

// Missions with goals: the achievements still use this older model.
struct SerializableMissionGoalState_Old {
  int32_t CurrentProgress = 0;
  SAVED(CurrentProgress)
};
struct SerializableMissionState_Old {
  bool AreRewardsClaimed = false;
  engine::OrderedMap<std::string, SerializableMissionGoalState_Old> Goals;
  SAVED(AreRewardsClaimed, Goals)
};

struct SerializableAchievementsState {
  std::vector<SerializableMissionState_Old> Missions;  // found again by the key of their first goal
  SAVED(Missions)
};

struct SerializableHiddenMissionsState {
  SerializableMissionsById Missions;
  SAVED(Missions)
};

// The missions of one day, one week or a lifetime.
struct SerializablePeriodicMissionsState {
  engine::DateTime GenerationTime;
  SerializableMissionsById XpMissions;
  SerializableMissionsById RewardMissions;
  SAVED(GenerationTime, XpMissions, RewardMissions)
};

struct SerializablePeriodicMissionsGlobalState {
  engine::OrderedMap<int32_t, SerializablePeriodicMissionsState> PeriodicMissions;  // by period type
  SAVED(PeriodicMissions)
};

}  // namespace game
