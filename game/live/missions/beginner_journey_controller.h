#pragma once

#include "engine/event.h"
#include "game/live/missions/mission_controller.h"
#include "game/save/story_records.h"

namespace game {

class BeginnerJourneyConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, stepsConfig)
  const MissionConfigs& Steps() const { return stepsConfig; }
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (stepsConfig.empty()) tell("it needs a step");
  }

 private:
  MissionConfigs stepsConfig;
};

// What a new player tries first. All steps count from the start, but are claimed one after another.
class BeginnerJourneyController : public engine::Object {
 public:
  explicit BeginnerJourneyController(const SerializableBeginnerJourneyState* saved);
  void Dispose();
  SerializableBeginnerJourneyState ToSerializable() const { return {StatesOf(Missions)}; }

  const Ref<BeginnerJourneyConfig> Config;
  const game::Missions Missions;
  engine::SafeAction<BeginnerJourneyController&> OnBeginnerJourneyStateUpdated;

  MissionPtr CurrentMission() const { return FirstUnclaimed(Missions); }  // the last one at the end
  bool HasRewardsToClaim() const { return CurrentMission() && CurrentMission()->CanRewardsBeClaimed(); }

  void StepRewardsClaimed();  // claims the current one
  void StepCompleted() { OnBeginnerJourneyStateUpdated.Invoke(*this); }

  // Completes all steps before this one, and claims them, or closes them without their rewards.
  void SkipToStepIndex(int stepIndex, bool autoClaim, bool markClaimedWithoutRewards);
  void ResetToStart();
  void ResetStep(int stepIndex, bool completeAgain);
  void DevCheatCompleteUpToStep(int stepIndex) { SkipToStepIndex(stepIndex, true, false); }
  void DevCheatFullyComplete() { SkipToStepIndex(static_cast<int>(Missions.size()), true, false); }
  void DevCheatGoToPreviousStep();

 private:
  void GameMetricsEventHandler(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context);
};

}  // namespace game
