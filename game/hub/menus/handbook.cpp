#include "game/hub/menus/handbook.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/mission_widgets.h"
#include "game/live/red_notifications_manager.h"
#include "game/progression/progression_manager.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/scenario_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(AchievementsMenuUiHandler);
REGISTER_TYPE(HandbookAndAchievementsMenuUiHandler);
REGISTER_TYPE(HandbookMenuUiHandler);
REGISTER_TYPE(TaskUiHandler);

// Ladders.

void AchievementsMenuUiHandler::Initialize(const Ref<AchievementsController>& achievements) {
  if (_achievements)
    _achievements->OnAchievementsUpdated -= {this, &AchievementsMenuUiHandler::UpdateMissions};
  _achievements = achievements;
  _achievements->OnAchievementsUpdated += {this, &AchievementsMenuUiHandler::UpdateMissions};
  UpdateMissions();
}

// Of each ladder whatever can be claimed, else the rung that one is at.
Missions AchievementsMenuUiHandler::CurrentMissions() const {
  Missions current;
  for (const auto& [type, ladder] : _achievements->MissionsByType) {
    if (ladder.empty()) continue;
    if (auto claimable = MissionsToClaim(ladder); !claimable.empty()) {
      std::ranges::copy(claimable, std::back_inserter(current));
      continue;
    }
    auto next = std::ranges::find_if_not(ladder, &MissionController::IsValidated);
    const auto& mission = next == ladder.end() ? ladder.back() : *next;
    if (std::ranges::count(_claimedDuringVisit, mission) == 0) current.push_back(mission);
  }
  std::ranges::stable_sort(current, {}, [](const MissionPtr& mission) {
    return mission->CanRewardsBeClaimed() ? 0 : mission->AreRewardsClaimed() ? 2 : 1;
  });
  return current;
}

void AchievementsMenuUiHandler::UpdateMissions() {
  auto current = CurrentMissions();
  SetShown(_claimAllButton, HasMissionToClaim(current));
  auto shown = _claimedDuringVisit;
  std::ranges::copy(current, std::back_inserter(shown));
  _missionsContainer->Initialize(
      shown, [this](const MissionPtr& mission) { OnRewardClaimed(mission); }, false);
}

void AchievementsMenuUiHandler::OnRewardClaimed(const MissionPtr& claimed) {
  auto mission = claimed;
  _achievements->ClaimMission(mission);
  _claimedDuringVisit.push_back(mission);
  UpdateMissions();
}

void AchievementsMenuUiHandler::OnClaimAllRewards() {
  auto missions = MissionsToClaim(_achievements->AllMissions());
  if (missions.empty()) return;
  _achievements->ClaimMissions(missions);
  std::ranges::copy(missions, std::back_inserter(_claimedDuringVisit));
  UpdateMissions();
}

void AchievementsMenuUiHandler::SelectDefaultButton() { _missionsContainer->NavigationSelectFirstMission(); }

void AchievementsMenuUiHandler::OnEnabled() {
  _claimedDuringVisit.clear();
  if (_achievements) UpdateMissions();
  if (!_selectsFirstMission) return;
  if (_achievements) SelectDefaultButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &AchievementsMenuUiHandler::SelectDefaultButton});
}

void AchievementsMenuUiHandler::OnDisabled() {
  _claimedDuringVisit.clear();
  if (_selectsFirstMission)
    Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
        {this, &AchievementsMenuUiHandler::SelectDefaultButton});
}

// The book.

void HandbookAndAchievementsMenuUiHandler::OnCreated() {
  _achievementsMenu->Initialize(&*Managers::Progression->Achievements);
}

// It is also disabled when the scene ends, or hidden while another menu covers it: then nothing is to be
// told.
void HandbookAndAchievementsMenuUiHandler::OnDisabled() {
  const auto* view = Find<LuiView>();
  bool wasClosed =
      !Owner().IsActiveSelf() && view && view->Controller && view->Controller->HasOnlyDefaultView();
  if (!wasClosed) return;
  if (auto* cutscenes = dynamic_cast<HubCutscenesManager*>(Managers::Cutscenes.Get()))
    cutscenes->OnHandbookAndAchievementsMenuClosed();
}

// What else there is to do.

void TaskUiHandler::Initialize(const RedNotificationConfig& task) {
  taskDescription->Text = task.GetDescription();
  _cutscene = task.Cutscene;
}

// Closing the handbook may begin a scene that somebody waited with: then that is what comes next.
void TaskUiHandler::OnTaskActionButtonClicked() {
  bool isSceneWaiting = static_cast<bool>(Managers::Scenario->GetCurrentCutsceneToPlayOnHubMenuClosed());
  Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
  if (_cutscene.HasKey() && !isSceneWaiting) Managers::Cutscenes->PlayCutscene(_cutscene.Load());
}

void HandbookMenuUiHandler::ShowTasks() {
  auto tasks = Managers::RedNotifications->GetActiveNotificationsConfigs();
  std::erase_if(tasks, [](const auto* task) { return !task->IsUnlocked(); });
  std::ranges::stable_sort(tasks, std::ranges::greater(), &RedNotificationConfig::Priority);
  auto rows = UiUtils::EnsureChildrenElementsAmount<TaskUiHandler>(*_tasksParent, _taskReference,
                                                                   static_cast<int>(tasks.size()));
  for (size_t i = 0; i < rows.size(); ++i) rows[i]->Initialize(*tasks[i]);
  _tasks.assign(rows.begin(), rows.end());
  _noTaskMessage->SetActive(tasks.empty());
}

void HandbookMenuUiHandler::ShowMission() {
  _beginnerJourneyMission->Initialize(
      Managers::Progression->BeginnerJourney->CurrentMission(),
      [this](const MissionPtr& mission) { OnMissionRewardsClaimed(mission); }, false, false);
}

void HandbookMenuUiHandler::OnEnabled() {
  _adventurerLevel->Initialize(Managers::Progression->AdventurerLevel());
  bool isOver = Managers::Progression->BeginnerJourney->CurrentMission()->AreRewardsClaimed();
  _noBeginnerJourneyMessage->SetActive(isOver);
  SetShown(_beginnerJourneyMission, !isOver);
  ShowMission();
  ShowTasks();
  SelectDefaultButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &HandbookMenuUiHandler::SelectDefaultButton});
}
void HandbookMenuUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &HandbookMenuUiHandler::SelectDefaultButton});
}

void HandbookMenuUiHandler::SelectDefaultButton() {
  if (_beginnerJourneyMission->Owner().IsActiveSelf() &&
      _beginnerJourneyMission->ClaimButton()->Owner().IsActiveSelf())
    _beginnerJourneyMission->NavigationSelect();
  else if (!_tasks.empty())
    _tasks.front()->TaskActionButton()->Button()->Select();
}

void HandbookMenuUiHandler::OnMissionRewardsClaimed(const MissionPtr&) {
  Managers::Progression->BeginnerJourney->StepRewardsClaimed();
  ShowMission();
  SelectDefaultButton();
}

}  // namespace game
