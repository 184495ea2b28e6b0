#pragma once

#include <memory>
#include <vector>

#include "engine/event.h"
#include "game/live/missions/mission_controller.h"
#include "game/save/game_mode_records.h"

namespace game {

class ARunBiomesPoolConfig;
class FractureLevelConfig;
class FractureModeConfig;

class FractureLevelController : public engine::Object {
 public:
  FractureLevelController(Ref<FractureLevelConfig> config, int index,
                          const SerializableFractureLevelState* saved,
                          const MissionController::OnMissionUpdated& onMissionUpdated);
  SerializableFractureLevelState ToSerializable() const { return {StatesOf(Missions)}; }

  const Ref<FractureLevelConfig> Config;
  const int Index;
  const game::Missions Missions;
  const Ref<ARunBiomesPoolConfig>& Biomes() const;

  bool IsUnlocked() const;
  bool IsCompleted() const;  // won once, whatever its missions say
  bool HasRewardsToClaim() const { return HasMissionToClaim(Missions); }
  void HandleGameMetricEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                             const GameMetricContext* context) const {
    Tell(Missions, type, specifications, context);
  }

  // For developers.
  void CompleteLevel() const;
  void DevCheat_ValidateMissionsAndClaimLevelRewards() const;
  void DevCheat_ValidateMissionsAndSetAsClaimed() const;  // gives nothing

 private:
  void GiveCompletionTracker() const;
};

// Runs beyond the story, each deeper than the last, with missions of their own.
class FractureModeController : public engine::Object {
 public:
  explicit FractureModeController(const SerializableFractureModeState* saved);
  void Dispose();
  SerializableFractureModeState ToSerializable() const;

  // A level was won, or a mission is done or was paid. What is only counted changes nothing that one sees.
  engine::SafeAction<> OnFractureModeUpdated;
  const Ref<FractureModeConfig> Config;
  std::vector<std::shared_ptr<FractureLevelController>> Levels;

  int IndexOfCurrentLevel() const;                       // the highest that may be played; -1 for none
  int IndexOfFirstLevelUnbeaten() const;                 // the last one when there is none
  int IndexOfLevel(const RunSpecificConfig& run) const;  // 0 when none is such a run
  bool HasRewardsToClaim() const;

 private:
  std::vector<RewardState> _rewardStates;  // of all missions

  std::vector<RewardState> RewardStates() const;
  void OnMissionUpdated();
  void HandleGameMetricEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                             const GameMetricContext* context);
};

}  // namespace game
