#include "game/story/dialogs/name_title_ui.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

REGISTER_TYPE(NameTitleUi);

void NameTitleUi::OnCreated() {
  _name->Localized = _nameLocale;
  _title->Localized = _titleLocale;
}

void NameTitleUi::OnUpdate() {
  _sign->SetActive(Managers::GlobalUi->CurrentUiInputsState == UiInputsState::Base);
}

}  // namespace game
