#include "game/story/dialogs/name_title_ui.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

REGISTER_TYPE(NameTitleUi);

void NameTitleUi::OnEnabled() {
  _name->Text = _nameLocale.Text();
  _title->Text = _titleLocale.Text();
  OnUpdate();
}

void NameTitleUi::OnUpdate() {
  _sign->SetActive(Managers::GlobalUi->CurrentUiInputsState == UiInputsState::Base);
}

}  // namespace game
