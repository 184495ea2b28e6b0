#pragma once

#include "game/save/mission_records.h"

namespace game {

struct SerializableBeginnerJourneyState {
  SerializableMissionsById Missions;
  SAVED(Missions)
};

struct SerializableStoryModeChapterState {
  std::vector<SerializableMissionState> RewardMissions;  // in the order of the chapter's config
  SAVED(RewardMissions)
};
struct SerializableStoryModeState {
  std::vector<SerializableStoryModeChapterState> Chapters;
  std::vector<SerializableStoryModeChapterState> NightmareChapters;
  SAVED(Chapters, NightmareChapters)
};

// Holds nothing any more; only its place in the save is left.
struct SerializableScenarioState {
  SAVED()
};

}  // namespace game
