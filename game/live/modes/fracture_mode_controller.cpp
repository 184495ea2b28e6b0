#include "game/live/modes/fracture_mode_controller.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/live/modes/fracture_mode_config.h"
#include "game/live/modes/run_completion.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FractureModeConfig);
REGISTER_TYPE(FractureLevelConfig);

Ref<FractureLevelConfig> FractureModeConfig::GetFractureLevelConfig(int corruptionLevel) const {
  auto found = std::ranges::find(FractureLevels, corruptionLevel,
                                 [](const auto& level) { return level->FractureDifficulty; });
  return found == FractureLevels.end() ? nullptr : *found;
}

void FractureModeConfig::OrderFractureLevelsByCorruptionLevel() {
  std::ranges::stable_sort(FractureLevels, {}, [](const auto& level) { return level->FractureDifficulty; });
}

void FractureModeConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (FractureLevels.empty()) tell("it needs a level at least");
  for (const auto& level : FractureLevels) {
    RunOf(*level).FindMistakes(tell);
    if (level->RunSpecifics) FindMistakesOfCompletion(*level->RunSpecifics, tell);
  }
}

// A level.

FractureLevelController::FractureLevelController(Ref<FractureLevelConfig> config, int index,
                                                 const SerializableFractureLevelState* saved,
                                                 const MissionController::OnMissionUpdated& onMissionUpdated)
    : Config(std::move(config)),
      Index(index),
      Missions(BuildMissions(Config->Missions, saved ? &saved->Missions : nullptr, false, onMissionUpdated)) {
}

const Ref<ARunBiomesPoolConfig>& FractureLevelController::Biomes() const { return Config->Biomes; }

bool FractureLevelController::IsUnlocked() const {
  return !Config->UnlockLevelUmc || Config->UnlockLevelUmc->IsUnlocked();
}
bool FractureLevelController::IsCompleted() const { return WasWonOnce(*Config->RunSpecifics); }

void FractureLevelController::GiveCompletionTracker() const {
  const auto& rewards = Config->RunSpecifics->CompletionRewards();
  if (!rewards.empty())
    Managers::Progression->Inventory->UpdateItemAmount(rewards.front().ItemId(), 1, false);
}

void FractureLevelController::CompleteLevel() const {
  GiveCompletionTracker();
  Managers::Progression->FractureMode->OnFractureModeUpdated.Invoke();
}
void FractureLevelController::DevCheat_ValidateMissionsAndClaimLevelRewards() const {
  for (const auto& mission : Missions) mission->DevCheatValidateAndClaimRewards(false);
  GiveCompletionTracker();
}
void FractureLevelController::DevCheat_ValidateMissionsAndSetAsClaimed() const {
  for (const auto& mission : Missions) mission->ForceValidateMissionAndSetAsClaimed();
}

// All of them.

FractureModeController::FractureModeController(const SerializableFractureModeState* saved)
    : Config(Assets::Current().Load<FractureModeConfig>("FractureModeConfig")) {
  Handler<> onMissionUpdated(this, &FractureModeController::OnMissionUpdated);
  for (const auto& level : Config->FractureLevels) {
    size_t i = Levels.size();
    Levels.push_back(MakeShared<FractureLevelController>(
        level, static_cast<int>(i), saved && i < saved->Levels.size() ? &saved->Levels[i] : nullptr,
        onMissionUpdated));
  }
  _rewardStates = RewardStates();
  Managers::GameMetrics->RegisterMetricEventHandler({this, &FractureModeController::HandleGameMetricEvent});
}

void FractureModeController::Dispose() {
  Managers::GameMetrics->UnregisterMetricEventHandler({this, &FractureModeController::HandleGameMetricEvent});
}

SerializableFractureModeState FractureModeController::ToSerializable() const {
  SerializableFractureModeState state;
  for (const auto& level : Levels) state.Levels.push_back(level->ToSerializable());
  return state;
}

void FractureModeController::HandleGameMetricEvent(GameMetricType type,
                                                   const AGameMetricSpecifications& specifications,
                                                   const GameMetricContext* context) {
  for (const auto& level : Levels) level->HandleGameMetricEvent(type, specifications, context);
}

std::vector<RewardState> FractureModeController::RewardStates() const {
  std::vector<RewardState> states;
  for (const auto& level : Levels)
    for (const auto& mission : level->Missions) states.push_back(mission->GetRewardState());
  return states;
}

void FractureModeController::OnMissionUpdated() {
  auto states = RewardStates();
  if (states != std::exchange(_rewardStates, states)) OnFractureModeUpdated.Invoke();
}

int FractureModeController::IndexOfCurrentLevel() const {
  for (const auto& level : Levels) {
    if (!level->IsUnlocked()) return level->Index - 1;
    if (!level->IsCompleted()) return level->Index;
  }
  return static_cast<int>(Levels.size()) - 1;
}

int FractureModeController::IndexOfFirstLevelUnbeaten() const {
  auto first = std::ranges::find_if(Levels, [](const auto& level) { return !level->IsCompleted(); });
  return first == Levels.end() ? static_cast<int>(Levels.size()) - 1 : (*first)->Index;
}

int FractureModeController::IndexOfLevel(const RunSpecificConfig& run) const {
  auto found =
      std::ranges::find_if(Levels, [&](const auto& level) { return *level->Config->RunSpecifics == run; });
  return found == Levels.end() ? 0 : (*found)->Index;
}

bool FractureModeController::HasRewardsToClaim() const {
  return std::ranges::any_of(Levels, &FractureLevelController::HasRewardsToClaim,
                             [](const auto& level) -> const auto& { return *level; });
}

}  // namespace game
