#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class AchievementsController;
class AdventurerLevelUiHandler;
class CutsceneConfig;
class LuiButton;
class MissionsContainerUiHandler;
class MissionUiHandler;
class RedNotificationConfig;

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

// Something that waits elsewhere, and the way there.
class TaskUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, taskDescription, taskActionButton)
  OPERATIONS(engine::Component, OnTaskActionButtonClicked)

  void Initialize(const RedNotificationConfig& task);
  void OnTaskActionButtonClicked();
  const Ref<LuiButton>& TaskActionButton() const { return taskActionButton; }

 private:
  Ref<engine::Label> taskDescription;
  Ref<LuiButton> taskActionButton;
  engine::AssetRef<CutsceneConfig> _cutscene;
};

// The guild rank, the current step of the apprenticeship, and what else there is to do.
class HandbookMenuUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _adventurerLevel, _beginnerJourneyMission, _noBeginnerJourneyMessage,
           _tasksParent, _taskReference, _noTaskMessage)

  void SelectDefaultButton();
  void OnMissionRewardsClaimed(const MissionPtr& mission);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<AdventurerLevelUiHandler> _adventurerLevel;
  Ref<MissionUiHandler> _beginnerJourneyMission;
  Ref<engine::SceneObject> _noBeginnerJourneyMessage, _tasksParent;
  engine::AssetRef<engine::SceneObject> _taskReference;
  Ref<engine::SceneObject> _noTaskMessage;
  std::vector<Ref<TaskUiHandler>> _tasks;

  void ShowMission();
  void ShowTasks();
};

}  // namespace game
