#pragma once

#include "game/save/bytes.h"

namespace game {

// The best results of one guild character.
struct SerializableClassExplorationProgressionState {
  std::string CharacterId;
  int32_t MaxAscensionBeaten = 0;
  int32_t MaxRoomReached = 0;
  SAVED(CharacterId, MaxAscensionBeaten, MaxRoomReached)
};

struct SerializableRunExplorationProgressionState {
  std::vector<SerializableClassExplorationProgressionState> ClassExplorationProgression;
  SAVED(ClassExplorationProgression)
};

struct SerializableOpenedCapsulesAmountState {
  std::string CapsuleConfigId;
  int32_t Amount = 0;
  SAVED(CapsuleConfigId, Amount)
};

struct SerializableProgressionState {
  int32_t AttemptedRunsCount = 0;
  int32_t FinishedRunsCount = 0;
  int32_t AttemptedRoomsCount = 0;
  SerializableRunExplorationProgressionState RunExplorationProgressionState;
  std::vector<SerializableOpenedCapsulesAmountState> OpenedCapsulesAmountStates;
  bool HaveAdsBeenInitialized = false;  // no rule reads it; it is carried on
  SAVED(AttemptedRunsCount, FinishedRunsCount, AttemptedRoomsCount, RunExplorationProgressionState,
        OpenedCapsulesAmountStates, HaveAdsBeenInitialized)
};

struct SerializableDailyRewardsState {
  int32_t CurrentProgress = 0;
  bool HasObtainedOneTimeRewards = false;
  int64_t LastClaimTime = 0;  // ticks
  SAVED(CurrentProgress, HasObtainedOneTimeRewards, LastClaimTime)
};

}  // namespace game
