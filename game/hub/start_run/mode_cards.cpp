#include "game/hub/start_run/mode_cards.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ModeCardUiHandler);
REGISTER_TYPE(SelectGameModeUiHandler);

bool ModeCardUiHandler::IsUnlocked() const { return !_gameModeUmc || _gameModeUmc->IsUnlocked(); }

void ModeCardUiHandler::OnCreated() {
  if (!IsUnlocked())
    Managers::Progression->Inventory->OnItemAmountUpdated += {this, &ModeCardUiHandler::CheckIfUnlocked};
}

void ModeCardUiHandler::UpdateState() {
  bool isUnlocked = IsUnlocked();
  for (auto& object : _lockedObjects) object->SetActive(!isUnlocked);
  for (auto& object : _unlockedObjects) object->SetActive(isUnlocked);
  _selectModeButton->SetUsable(isUnlocked);
  if (_unlockObjective) _unlockObjective->Text = _gameModeUmc ? _gameModeUmc->ObjectiveDescription() : "";
}

void ModeCardUiHandler::CheckIfUnlocked(const IInventoryItemController&, int) {
  if (!IsUnlocked()) return;
  UpdateState();
  Managers::Progression->Inventory->OnItemAmountUpdated -= {this, &ModeCardUiHandler::CheckIfUnlocked};
}

// Before its menu opens.
void SelectGameModeUiHandler::ChooseStoryDifficulty(StoryDifficultyMode mode) {
  SettingsManager::SetCurrentStoryMenuMode(mode);
}

void SelectGameModeUiHandler::InitializeBiWeeklyMode() {
  auto& events = *Managers::Progression->BiWeeklyEvent;
  auto show = [](const std::vector<Ref<Label>>& labels, const std::string& text) {
    for (auto& label : labels) label->Text = text;
  };
  show(_currentWeeklyModeName, events.GetUpcomingEventConfig().RunComponents.Specifics()->Name());
  Duration left = events.GetRemainingTimeForCurrentEvent();
  show(_timeBeforeNextWeeklyMode,
       left > Duration() ? TimeUtils::ToStringWithShortIndicators(left) : TextOf(BasicCallToActions::Soon));
}

}  // namespace game
