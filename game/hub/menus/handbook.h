#pragma once

#include "game/core/engine_types.h"
#include "game/live/mission_controller.h"

namespace game {

class AchievementsController;
class AdventurerLevelUiHandler;
class LuiButton;
class MissionsContainerUiHandler;
class MissionUiHandler;

// The rungs that one stands on, of any set of ladders.
class AchievementsMenuUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _missionsContainer, _claimAllButton, _selectsFirstMission)
  OPERATIONS(engine::Component, OnClaimAllRewards)

  void Initialize(const Ref<AchievementsController>& achievements);
  void UpdateMissions();
  void OnRewardClaimed(const MissionPtr& mission);
  void OnClaimAllRewards();
  void SelectDefaultButton();

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<MissionsContainerUiHandler> _missionsContainer;
  Ref<LuiButton> _claimAllButton;
  bool _selectsFirstMission = false;

  Ref<AchievementsController> _achievements;
  Missions _claimedDuringVisit;  // they stay above until the menu closes

  Missions CurrentMissions() const;
};

// What to do next, beside what takes long.
class HandbookAndAchievementsMenuUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _achievementsMenu)
  void OnCreated() override;
  void OnDisabled() override;

 private:
  Ref<AchievementsMenuUiHandler> _achievementsMenu;
};

// The guild rank, and the current step of the apprenticeship.
class HandbookMenuUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _adventurerLevel, _beginnerJourneyMission, _noBeginnerJourneyMessage)

  void SelectDefaultButton();
  void OnMissionRewardsClaimed(const MissionPtr& mission);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<AdventurerLevelUiHandler> _adventurerLevel;
  Ref<MissionUiHandler> _beginnerJourneyMission;
  Ref<engine::SceneObject> _noBeginnerJourneyMessage;

  void ShowMission();
};

}  // namespace game
