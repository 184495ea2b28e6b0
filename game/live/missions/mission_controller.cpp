#include "game/live/missions/mission_controller.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/live/game_metrics.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_specific_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MissionConfig);

void MissionConfig::OnLoaded() {
  if (!typeSpecificationsFilter) typeSpecificationsFilter = NewFilterFor(metricType);
}

void MissionConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  using enum GameMetricType;
  if (Id().empty()) tell("a mission needs an _id");
  if (localizedDescription.Text().empty()) tell("it has no localizedDescription");
  if (typeSpecificationsFilter->SpecificationsClass() != NewFilterFor(metricType)->SpecificationsClass())
    tell("its typeSpecificationsFilter is made for another metricType");
  typeSpecificationsFilter->FindMistakes(tell);
  if (metricType == SimultaneousGearsEquipped || metricType == CompletePeriodicMission)
    tell("nobody tells of its metricType");
  if (metricType >= StarUpCharacter && contextFilter.NeedsRun())
    tell("it counts what happens outside of runs: switch filterRandomSeed off");
}

MissionController::MissionController(Ref<MissionConfig> config, const SerializableMissionState* saved,
                                     OnMissionUpdated onMissionUpdated, bool autoClaimRewards)
    : Config(std::move(config)),
      _onMissionUpdated(std::move(onMissionUpdated)),
      _autoClaimRewards(autoClaimRewards) {
  if (saved) {
    _currentProgress = saved->CurrentProgress;
    _areRewardsClaimed = saved->AreRewardsClaimed;
  }
  // What the player has already is obtained only once.
  if (Config->ValueRequired() == 1 && _currentProgress <= 0)
    _currentProgress += Config->TypeFilter().OwnedTrackersAmount();
}

float MissionController::CurrentProgressPercentage() const {
  return IsValidated() ? 1 : static_cast<float>(_currentProgress) / Config->ValueRequired();
}

RewardState MissionController::GetRewardState() const {
  if (_areRewardsClaimed) return RewardState::Claimed;
  return IsValidated() ? RewardState::Claimable : RewardState::Locked;
}

std::string MissionController::GenerateDescription() const {
  std::vector tokens = {SimpleDescriptionToken("currentProgress", std::to_string(_currentProgress)),
                        SimpleDescriptionToken("valueRequired", std::to_string(Config->ValueRequired()))};
  std::ranges::move(Config->TypeFilter().DescriptionTokens(), std::back_inserter(tokens));
  std::ranges::move(Config->ContextFilter().DescriptionTokens(), std::back_inserter(tokens));
  return DescriptionUtils::FormatDialog(DescriptionUtils::InsertTokens(Config->Description().Text(), tokens));
}

bool MissionController::Counts(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context) const {
  return type == Config->MetricType() && !IsValidated() && Config->TypeFilter().Validates(specifications) &&
         Config->ContextFilter().Validates(context);
}

void MissionController::HandleGameMetricEvent(GameMetricType type,
                                              const AGameMetricSpecifications& specifications,
                                              const GameMetricContext* context) {
  if (Counts(type, specifications, context)) {
    int value = specifications.ProgressValue;
    int progress = Config->ProgressType() == MissionGoalProgressType::Accumulative
                       ? Saturated(int64_t{_currentProgress} + value)
                       : std::max(_currentProgress, value);
    _currentProgress = std::min(progress, Config->ValueRequired());
    TellUpdated();
  }
  if (_autoClaimRewards) ClaimRewards("AutoClaim", false, false);
}

void MissionController::ClaimRewards(const std::string& analyticsItemOrigin, bool showObtainedItemsPopup,
                                     bool showRarityFxInPopup) {
  if (!CanRewardsBeClaimed()) return;
  _areRewardsClaimed = true;  // first: what it gives is progress, too
  Managers::Progression->ClaimRewards(Config->Rewards(), true, analyticsItemOrigin, showObtainedItemsPopup,
                                      showRarityFxInPopup);
  TellUpdated();
}

void MissionController::SetClaimed(bool areRewardsClaimed) {
  _areRewardsClaimed = areRewardsClaimed;
  TellUpdated();
}

void MissionController::ResetMission() {
  _currentProgress = 0;
  _areRewardsClaimed = false;
  TellUpdated();
}

void MissionController::DevCheatValidateMission() {
  _currentProgress = Config->ValueRequired();
  TellUpdated();
}

void MissionController::ForceValidateMissionAndSetAsClaimed() {
  _areRewardsClaimed = true;
  DevCheatValidateMission();
}

void MissionController::DevCheatValidateAndClaimRewards(bool claimAnyway) {
  if (!IsValidated()) _currentProgress = Config->ValueRequired();
  if (CanRewardsBeClaimed() || claimAnyway) {
    _areRewardsClaimed = true;
    Managers::Progression->ClaimRewards(Config->Rewards(), false, "", false);
  }
  TellUpdated();
}

void MissionController::TellUpdated() const {
  if (_onMissionUpdated && !_onMissionUpdated->IsDead()) (*_onMissionUpdated)();
}

Missions BuildMissions(const MissionConfigs& configs, const SerializableMissionsById* saved,
                       bool autoClaimRewards, const MissionController::OnMissionUpdated& onMissionUpdated) {
  Missions missions;
  for (const auto& config : configs)
    missions.push_back(MakeShared<MissionController>(config, saved ? saved->Find(config->Id()) : nullptr,
                                                     onMissionUpdated, autoClaimRewards));
  return missions;
}

SerializableMissionsById StatesOf(const Missions& missions) {
  SerializableMissionsById states;
  for (const auto& mission : missions) states.Set(mission->Id(), mission->ToSerializable());
  return states;
}

void Tell(const Missions& missions, GameMetricType type, const AGameMetricSpecifications& specifications,
          const GameMetricContext* context) {
  for (const auto& mission : missions) mission->HandleGameMetricEvent(type, specifications, context);
}

Missions MissionsToClaim(const Missions& missions) {
  Missions claimable;
  std::ranges::copy_if(missions, std::back_inserter(claimable),
                       [](const auto& mission) { return mission->CanRewardsBeClaimed(); });
  return claimable;
}

bool HasMissionToClaim(const Missions& missions) { return !MissionsToClaim(missions).empty(); }

MissionPtr FirstUnclaimed(const Missions& missions) {
  for (const auto& mission : missions)
    if (!mission->AreRewardsClaimed()) return mission;
  return missions.empty() ? nullptr : missions.back();
}

void ClaimRewardsOf(const Missions& missions, const std::string& analyticsItemOrigin,
                    bool showObtainedItemsPopup, bool showRarityFxInPopup) {
  std::vector<RewardConfig> rewards;
  for (const auto& mission : missions) {
    mission->SetClaimed(true);  // first: what they give is progress, too
    std::ranges::copy(mission->Config->Rewards(), std::back_inserter(rewards));
  }
  Managers::Progression->ClaimRewards(rewards, true, analyticsItemOrigin, showObtainedItemsPopup,
                                      showRarityFxInPopup);
}

}  // namespace game
