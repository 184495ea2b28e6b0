#include "game/ui/popups/simple_popups.h"

#include "engine/settings_store.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/ui/controls/stray_taps.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(YesNoPopup);
REGISTER_TYPE(SimplePopup);
REGISTER_TYPE(SimpleBlockingPopup);

void MessagePopup::Answer(const Action& callback) {
  auto* popup = Owner().FindInParents<LuiPopup>();
  if (callback && popup && popup->CanClose()) callback();
}

Routine MessagePopup::LetChoose(std::vector<Ref<LuiButton>> buttons) {
  co_await HandsAtRest(1.5);  // longer than between two taps of somebody who waits
  for (auto& button : buttons) button->SetUsable(true);
}

void YesNoPopup::Initialize(const std::string& message, Action onYesCallback, Action onNoCallback,
                            const std::string& yesText, const std::string& noText) {
  _message->Text = message;
  _yesText->Text = yesText;
  _noText->Text = noText;
  Initialize(std::move(onYesCallback), std::move(onNoCallback));
}
void YesNoPopup::Initialize(const std::string& message, Action onYesCallback, Action onNoCallback) {
  Initialize(message, std::move(onYesCallback), std::move(onNoCallback), TextOf(BasicCallToActions::Yes),
             TextOf(BasicCallToActions::No));
}
void YesNoPopup::Initialize(Action onYesCallback, Action onNoCallback) {
  _onYesCallback = std::move(onYesCallback);
  _onNoCallback = std::move(onNoCallback);
  // It may have opened under a finger that goes on tapping.
  for (auto* button : Owner().FindAll<LuiButton>()) button->ChangeMeaning();
}

void SimplePopup::Initialize(const std::string& message, Action onOkayCallback) {
  _message->Text = message;
  _onOkayCallback = std::move(onOkayCallback);
}
void SimplePopup::OnEnabled() {
  if (_choice) StartRoutine(LetChoose({_choice}));
}

void LocalizationManager::ShowMachineTranslatedSorryPopupIfNecessary() {
  if (!_showMachineTranslatedSorryPopup || !Managers::GlobalUi) return;
  _showMachineTranslatedSorryPopup = false;
  Managers::GlobalUi->OpenSimplePopup(machineTranslatedSorryText.Text());
  SettingsStore::Current().Set("first-time-locale-selected", 1);
}

}  // namespace game
