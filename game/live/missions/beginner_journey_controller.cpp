#include "game/live/missions/beginner_journey_controller.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/analytics_manager.h"
#include "game/core/managers.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BeginnerJourneyConfig);

namespace {
constexpr const char* Origin = "BeginnerJourney";
}

BeginnerJourneyController::BeginnerJourneyController(const SerializableBeginnerJourneyState* saved)
    : Config(Assets::Current().Load<BeginnerJourneyConfig>("BeginnerJourneyConfig")),
      Missions(BuildMissions(Config->Steps(), saved ? &saved->Missions : nullptr)) {
  Managers::GameMetrics->RegisterMetricEventHandler(
      {this, &BeginnerJourneyController::GameMetricsEventHandler});
}

void BeginnerJourneyController::Dispose() {
  Managers::GameMetrics->UnregisterMetricEventHandler(
      {this, &BeginnerJourneyController::GameMetricsEventHandler});
}

void BeginnerJourneyController::GameMetricsEventHandler(GameMetricType type,
                                                        const AGameMetricSpecifications& specifications,
                                                        const GameMetricContext* context) {
  auto current = CurrentMission();
  bool wasDone = !current || current->IsValidated();
  Tell(Missions, type, specifications, context);
  if (!wasDone && current->IsValidated()) StepCompleted();
}

void BeginnerJourneyController::StepRewardsClaimed() {
  auto step = CurrentMission();
  if (!HasRewardsToClaim()) return;
  auto index = std::ranges::find(Missions, step) - Missions.begin();
  Managers::Analytics->OnBeginnerJourneyStepCompleted(static_cast<int>(index));
  step->ClaimRewards(Origin, true, true);
  if (CurrentMission()->AreRewardsClaimed()) Managers::Analytics->OnBeginnerJourneyCompleted();
  OnBeginnerJourneyStateUpdated.Invoke(*this);
}

void BeginnerJourneyController::SkipToStepIndex(int stepIndex, bool autoClaim,
                                                bool markClaimedWithoutRewards) {
  for (int i = 0; i < std::min<int>(stepIndex, Missions.size()); ++i) {
    auto& step = *Missions[i];
    step.DevCheatValidateMission();
    if (autoClaim && !step.AreRewardsClaimed())
      step.ClaimRewards(Origin, false, true);
    else if (markClaimedWithoutRewards)
      step.ForceValidateMissionAndSetAsClaimed();
  }
}

void BeginnerJourneyController::ResetToStart() {
  for (const auto& step : Missions) step->ResetMission();
}

void BeginnerJourneyController::ResetStep(int stepIndex, bool completeAgain) {
  auto& step = *Missions.at(stepIndex);
  step.ResetMission();
  if (completeAgain) step.DevCheatValidateMission();
}

void BeginnerJourneyController::DevCheatGoToPreviousStep() {
  auto claimed = std::find_if(Missions.rbegin(), Missions.rend(),
                              [](const auto& step) { return step->AreRewardsClaimed(); });
  if (claimed == Missions.rend()) return;
  (*claimed)->ResetMission();
  OnBeginnerJourneyStateUpdated.Invoke(*this);
}

}  // namespace game
