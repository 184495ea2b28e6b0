#include "game/run_screens/school_selection_ui_handler.h"

#include "engine/template.h"
#include "engine/ui/label.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/floors/interactables/sequence_alteration_effects.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SchoolSelectionUiHandler);

void SchoolSelectionUiHandler::Initialize(OnSelected onSelected, std::function<void()> onCanceled,
                                          const std::vector<School>& validSchools) {
  _onSelected = std::move(onSelected);
  _onCanceled = std::move(onCanceled);
  auto& popup = *Owner().FindInParents<LuiPopup>();
  auto buttons = UiUtils::EnsureChildrenElementsAmount<Button>(*_buttonsParent, _schoolButtonPrefab,
                                                               static_cast<int>(validSchools.size()));
  for (size_t i = 0; i < buttons.size(); ++i) {
    auto& button = *buttons[i];
    button.Owner().FindAll<Image>().at(1)->Sprite = Constants::UiSchoolIconColor(validSchools[i]);
    if (auto* name = button.Owner().FindInChildren<Label>())
      name->Text = Managers::Localization->GetSchoolLocalizedName(validSchools[i]);
    button.Clicked += Handler<>(this, [this, school = validSchools[i]] { OnSchoolClicked(school); });
    popup.AddButtonClosingPopup(button);
  }
  Managers::GlobalUi->RegisterCloseScreenAdditionalBehaviour(
      *this, {this, &SchoolSelectionUiHandler::OnCancelButtonClicked});
}

// A tap counts only if it also closes the popup, or there could be two answers.
bool SchoolSelectionUiHandler::CanAnswer() const { return Owner().FindInParents<LuiPopup>()->CanClose(); }

void SchoolSelectionUiHandler::OnSchoolClicked(School school) {
  if (_onSelected && CanAnswer()) _onSelected(SelectSchoolResult(school));
}
void SchoolSelectionUiHandler::OnCancelButtonClicked() {
  if (_onCanceled && CanAnswer()) _onCanceled();
}

}  // namespace game
