#include "game/hub/start_run/fracture_menu_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/cheat_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/hub/start_run/fracture_level_ui_handler.h"
#include "game/hub/start_run/next_mission_ui_handler.h"
#include "game/hub/start_run/school_stabilization_ui_handler.h"
#include "game/hub/start_run/start_soon.h"
#include "game/live/modes/fracture_mode_config.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/modes/mode_run.h"
#include "game/player/player_inputs_manager.h"
#include "game/progression/inventory_item_config.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/controls/held_steps.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_centering_scroll_view.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FractureMenuUiHandler);

namespace {

FractureModeController& FractureMode() { return *Managers::Progression->FractureMode; }

}  // namespace

// Its life.

void FractureMenuUiHandler::OnCreated() {
  _schoolStabilization->OnStabilizationUpdated += {this, &FractureMenuUiHandler::UpdateStartRunButton};
  for (auto* digit : _corruptedNumbersParent->FindAll<Image>()) _corruptedNumberImages.emplace_back(digit);
  MakeRows();
  FractureMode().OnFractureModeUpdated += {this, &FractureMenuUiHandler::RefreshSelectedLevelUi};
  _steps = &Get<HeldSteps>();
  _steps->Step = [menu = Ref(this)](int direction) { return menu->MoveToAdjacentLevel(direction); };
  _centeringScrollView->DragBegun += {this, &FractureMenuUiHandler::OnDragStarted};
  _centeringScrollView->DragEnded += {this, &FractureMenuUiHandler::OnDragEnded};
}

void FractureMenuUiHandler::MakeRows() {
  const auto& levels = FractureMode().Levels;
  auto rows = UiUtils::EnsureChildrenElementsAmount<FractureLevelUiHandler>(*_levelsScrollRoot,
                                                                            static_cast<int>(levels.size()));
  for (size_t i = 0; i < rows.size(); ++i) {
    rows[i]->Initialize(levels[i], false);
    rows[i]->Get<LuiButton>().OnClick += {this, [this, i] { MoveTo(static_cast<int>(i)); }};
  }
  _levelUiHandlers.assign(rows.begin(), rows.end());
}

void FractureMenuUiHandler::OnEnabled() {
  RefreshModeUi();
  RefreshMissionUi();
  // Keys are led here, and it may cost nothing. A finger may still tap where it has chosen the cracks.
  _startRunButton->MustBeMeant = _schoolStabilization->HasStabilized() || !ShowsFocus();
  SelectStartButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(*this,
                                                          {this, &FractureMenuUiHandler::SelectStartButton});
}

void FractureMenuUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &FractureMenuUiHandler::SelectStartButton});
}

void FractureMenuUiHandler::SelectStartButton() { _startRunButton->Button()->Select(); }

// The levels.

// Where the player was last, but not beyond what is still to be won.
void FractureMenuUiHandler::RefreshModeUi() {
  int index = std::clamp(FractureMode().IndexOfFirstLevelUnbeaten(), 0, std::max(LastIndex(), 0));
  index = std::min(index, SettingsManager::TryGetFractureSelectedLevel().value_or(index));
  SelectLevel(index, false);
  _centeringScrollView->InitializeScrollPosition(index);
}

void FractureMenuUiHandler::SelectLevel(int index, bool isAnimated) {
  if (index < 0 || index > LastIndex()) return;
  SettingsManager::SetFractureSelectedLevel(index);
  _currentlySelectedLevel = FractureMode().Levels.at(index);
  for (int i = 0; i <= LastIndex(); ++i) _levelUiHandlers[i]->SetSelected(i == index);
  StopRoutine(_snap);
  if (isAnimated)
    _snap = StartRoutine(RefreshSelectedLevelSoon());
  else
    RefreshSelectedLevelUi();
}

Routine FractureMenuUiHandler::RefreshSelectedLevelSoon() {
  co_await Seconds(0.3);
  RefreshSelectedLevelUi();
}

void FractureMenuUiHandler::RefreshSelectedLevelUi() {
  const auto& level = *_currentlySelectedLevel->Config;
  Managers::GlobalUi->FillWithCorruptedNumbers(level.FractureDifficulty + 1, _corruptedNumberImages);
  _levelName->Text = level.RunSpecifics->Name();
  _levelDescription->Text = level.RunSpecifics->Description();
  UpdateStartRunButton();
}

void FractureMenuUiHandler::UpdateStartRunButton() {
  auto text = TextOf(BasicCallToActions::Start);
  if (_schoolStabilization->HasStabilized())
    _startRunButton->InitializeContentWithTextAndCurrency(
        text, _schoolStabilization->StabilizerCurrency()->Id(), 1, CanStartSelectedLevel(), false);
  else
    _startRunButton->InitializeContentWithText(text, CanStartSelectedLevel());
  SelectStartButton();
}

void FractureMenuUiHandler::MoveTo(int index) {
  StopRoutine(_snap);
  _centeringScrollView->CenterOnIndex(index, true);
  SelectLevel(index, true);
}

bool FractureMenuUiHandler::MoveToAdjacentLevel(int direction) {
  int current = _currentlySelectedLevel->Index, target = std::clamp(current + direction, 0, LastIndex());
  if (target == current) return false;
  MoveTo(target);
  return direction < 0 ? target > 0 : target < LastIndex();
}

void FractureMenuUiHandler::RefreshMissionUi() {
  std::vector<NextMissionUiHandler::Entry> missions;
  for (const auto& level : FractureMode().Levels)
    for (const auto& mission : level->Missions)
      missions.push_back(
          {mission, _missionLevelLocalizedString.Text({{"levelId", std::to_string(level->Index + 1)}})});
  _mission->Initialize(std::move(missions), "fracture-mode");
}

// The run.

bool FractureMenuUiHandler::CanStartSelectedLevel() const {
  return _currentlySelectedLevel && FractureMode().IndexOfCurrentLevel() >= _currentlySelectedLevel->Index;
}

RunComponentsConfig FractureMenuUiHandler::SelectedRun() const {
  return FractureMode().Config->RunOf(*_currentlySelectedLevel->Config);
}

void FractureMenuUiHandler::OnStartButtonClicked() {
  if (IsViewStillComing(Owner())) return;
  if (!CanStartSelectedLevel() || std::exchange(_isStarting, true)) return;
  _steps->Stop();
  CoroutineUtils::Instance()->StartRoutine(StartSoon(Ref(this), &FractureMenuUiHandler::StartRun));
}

void FractureMenuUiHandler::StartRun() {
  _isStarting = false;
  if (!CanStartSelectedLevel()) return;
  int difficulty = _currentlySelectedLevel->Config->FractureDifficulty;
  StartPaidRun(
      SelectedRun(),
      {.DifficultyAscensionLevel = difficulty,
       .RewardsAscensionLevel = difficulty,
       .StabilizedSchool = _schoolStabilization->StabilizedSchool},
      {.Stabilizer = _schoolStabilization->StabilizerCurrency(), .AnalyticsOrigin = "fractureStabilization"});
}

void FractureMenuUiHandler::SimulateFailedRun(int completionPercentage) {
  if (!Managers::CheatManager) return;
  Managers::CheatManager->SimulateFailedRun(
      SelectedRun(), _currentlySelectedLevel->Config->FractureDifficulty, completionPercentage);
  RefreshModeUi();
  RefreshMissionUi();
}

void FractureMenuUiHandler::SimulateRunVictory() {
  if (!Managers::CheatManager) return;
  Managers::CheatManager->SimulateCompletedRun(SelectedRun(),
                                               _currentlySelectedLevel->Config->FractureDifficulty);
  RefreshModeUi();
  RefreshMissionUi();
}

}  // namespace game
