#pragma once

#include <memory>
#include <vector>

#include "engine/event.h"
#include "game/core/engine_types.h"

namespace game {

class MissionController;
class StoryModeActConfig;
class StoryModeChapterConfig;
class StoryModeConfig;
enum class StoryDifficultyMode;
struct SerializableStoryModeState;

class StoryModeChapterController : public engine::Object {
 public:
  Ref<StoryModeChapterConfig> Config;
  std::vector<std::shared_ptr<MissionController>> RewardMissions;

  virtual bool IsUnlocked() const = 0;
  virtual bool IsCompleted() const = 0;
  virtual void DevCheat_ValidateMissionsAndClaimChapterRewards() = 0;
  virtual void DevCheat_ValidateMissionsAndSetAsClaimed() = 0;  // gives nothing
};

// The chapters of the story, each a kind of run with missions of its own.
class StoryModeController : public engine::Object {
 public:
  Ref<StoryModeConfig> Config;
  std::vector<std::shared_ptr<StoryModeChapterController>> Chapters, NightmareChapters;
  engine::SafeAction<> OnStoryModeUpdated;

  virtual bool IsActUnlocked(const StoryModeActConfig& act, StoryDifficultyMode mode) const = 0;
  virtual Ref<StoryModeActConfig> GetActForChapter(const StoryModeChapterController& chapter,
                                                   StoryDifficultyMode mode) const = 0;
  virtual bool HasStoryMissionRewardsToClaim() const = 0;
  virtual bool HasNightmareMissionsRewardsToClaim() const = 0;

  virtual SerializableStoryModeState ToSerializable() const = 0;
};

}  // namespace game
