#include "game/live/missions/periodic_missions_tab_ui_handler.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/live/missions/mission_widgets.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PeriodicMissionsTabUiHandler);

void PeriodicMissionsTabUiHandler::OnCreated() {
  periodicMissionsController =
      Managers::Progression->PeriodicMissionsGlobal->PeriodicMissions.At(periodType).get();
  periodicMissionsController->OnPeriodicMissionsUpdated +=
      {this, &PeriodicMissionsTabUiHandler::RefreshMissionsDisplay};
}

void PeriodicMissionsTabUiHandler::OnEnabled() {
  auto& period = *periodicMissionsController;
  period.RefreshIfNecessary();
  auto steps = UiUtils::EnsureChildrenElementsAmount<MissionRewardStepUiHandler>(
      *rewardsParent, rewardStepReference, static_cast<int>(period.RewardMissions.size()));
  rewards.assign(steps.begin(), steps.end());
  MissionRewardStepUiHandler::PlaceAlongBar(steps);
  RefreshRewardsDisplay();
  ShowMissions();
  SetShown(claimAllButton, period.HasXpMissionToClaim());
  UpdateRemainingTime();
  SelectDefaultButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &PeriodicMissionsTabUiHandler::SelectDefaultButton});
}

void PeriodicMissionsTabUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &PeriodicMissionsTabUiHandler::SelectDefaultButton});
}

void PeriodicMissionsTabUiHandler::ShowMissions() {
  MissionUiHandler::OnClaim claim;
  if (canClaimMissions) claim = [this](const MissionPtr& mission) { ClaimMission(mission); };
  missionsContainer->Initialize(periodicMissionsController->XpMissions, claim, true);
  _shownGeneration = periodicMissionsController->GenerationTime;
}

void PeriodicMissionsTabUiHandler::RefreshRewardsDisplay() {
  const auto& period = *periodicMissionsController;
  int xp = Managers::Progression->Inventory->AmountOf(period.Config->XpResource()->Id()), highest = 1;
  for (const auto& mission : period.RewardMissions)
    highest = std::max(highest, mission->Config->ValueRequired());
  progressBar->FillAmount = static_cast<float>(xp) / static_cast<float>(highest);
  for (size_t i = 0; i < rewards.size(); ++i)
    rewards[i]->Initialize(period.RewardMissions[i], [this] { OnClaimAllRewards(); });
}

void PeriodicMissionsTabUiHandler::RefreshMissionsDisplay(PeriodicMissionsController& period) {
  UpdateRemainingTime();
  if (_shownGeneration == period.GenerationTime)
    missionsContainer->Refresh();
  else
    ShowMissions();  // those of yesterday must not be claimed today
  RefreshRewardsDisplay();
  SetShown(claimAllButton, period.HasXpMissionToClaim());
}

void PeriodicMissionsTabUiHandler::UpdateRemainingTime() {
  auto left = [this](DateTime now) {
    switch (periodType) {
      case PeriodType::Daily:
        return TimeUtils::TimeToNextDailyReset(now);
      case PeriodType::Weekly:
        return TimeUtils::TimeToNextWeeklyReset(now);
      default:
        throw ArgumentOutOfRange("periodType", periodType);
    }
  };
  remainingTime->Text = TimeUtils::ToStringWithShortIndicators(left(GameClock.LocalNow()));
}

void PeriodicMissionsTabUiHandler::ClaimMission(const MissionPtr& mission) {
  periodicMissionsController->ClaimMissionReward(mission);
}
void PeriodicMissionsTabUiHandler::OnClaimAll() { periodicMissionsController->ClaimAllXpMissions(); }
void PeriodicMissionsTabUiHandler::OnClaimAllRewards() {
  periodicMissionsController->ClaimAllRewardMissions();
}

void PeriodicMissionsTabUiHandler::SelectDefaultButton() {
  const auto& period = *periodicMissionsController;
  auto step = std::ranges::find_if(rewards,
                                   [](const auto& reward) { return reward->Mission->CanRewardsBeClaimed(); });
  if (HasMissionToClaim(period.XpMissions) || step == rewards.end())
    missionsContainer->NavigationSelectFirstMission();
  else
    (*step)->Get<Button>().Select();
}

}  // namespace game
