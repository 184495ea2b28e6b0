#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/time/period.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class LuiButton;
class MissionRewardStepUiHandler;
class MissionsContainerUiHandler;
class PeriodicMissionsController;

// The board of today or of this week: its tasks, and how far their marks reach.
class PeriodicMissionsTabUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, periodType, canClaimMissions, progressBar, rewardsParent, rewardStepReference,
           missionsContainer, claimAllButton, remainingTime)
  OPERATIONS(engine::Component, OnClaimAll, OnClaimAllRewards)

  void RefreshMissionsDisplay(PeriodicMissionsController& period);
  void ClaimMission(const MissionPtr& mission);
  void OnClaimAll();
  void OnClaimAllRewards();
  void SelectDefaultButton();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  game::PeriodType periodType{};
  bool canClaimMissions = true;
  Ref<engine::Image> progressBar;
  Ref<engine::SceneObject> rewardsParent;
  engine::AssetRef<engine::SceneObject> rewardStepReference;
  Ref<MissionsContainerUiHandler> missionsContainer;
  Ref<LuiButton> claimAllButton;
  Ref<engine::Label> remainingTime;

  Ref<PeriodicMissionsController> periodicMissionsController;
  std::vector<Ref<MissionRewardStepUiHandler>> rewards;
  engine::DateTime _shownGeneration;

  void ShowMissions();
  void RefreshRewardsDisplay();
  void UpdateRemainingTime();
};

}  // namespace game
