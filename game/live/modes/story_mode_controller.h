#pragma once

#include <memory>
#include <vector>

#include "engine/event.h"
#include "game/live/missions/mission_controller.h"
#include "game/save/story_records.h"

namespace game {

class StoryModeActConfig;
class StoryModeChapterConfig;
class StoryModeConfig;
enum class StoryDifficultyMode;

class StoryModeChapterController : public engine::Object {
 public:
  StoryModeChapterController(Ref<StoryModeChapterConfig> config,
                             const SerializableStoryModeChapterState* saved,
                             const MissionController::OnMissionUpdated& onMissionUpdated);
  SerializableStoryModeChapterState ToSerializable() const;

  const Ref<StoryModeChapterConfig> Config;
  Missions RewardMissions;

  bool IsUnlocked() const;
  bool IsCompleted() const;  // won once, whatever its missions say
  void HandleGameMetricEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                             const GameMetricContext* context) const;

  void DevCheat_ValidateMissionsAndClaimChapterRewards();
  void DevCheat_ValidateMissionsAndSetAsClaimed();  // gives nothing
};
using StoryModeChapters = std::vector<std::shared_ptr<StoryModeChapterController>>;

// The chapters of the story, each a kind of run with missions of its own.
class StoryModeController : public engine::Object {
 public:
  explicit StoryModeController(const SerializableStoryModeState* saved);
  void Dispose();
  SerializableStoryModeState ToSerializable() const;

  const Ref<StoryModeConfig> Config;
  StoryModeChapters Chapters, NightmareChapters;
  engine::SafeAction<> OnStoryModeUpdated;  // a mission has progressed or was paid

  bool IsActUnlocked(const StoryModeActConfig& act, StoryDifficultyMode mode) const;
  Ref<StoryModeActConfig> GetActForChapter(const StoryModeChapterController& chapter,
                                           StoryDifficultyMode mode) const;
  int IndexOfChapter(const RunSpecificConfig& run) const;  // 0 when none is such a run
  bool HasStoryMissionRewardsToClaim() const;
  bool HasNightmareMissionsRewardsToClaim() const;

 private:
  void GameMetricsEventHandler(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context);
  void ReleaseActSplashArts();
};

}  // namespace game
