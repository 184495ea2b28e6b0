#include "game/hub/dialogs/name_title_ui.h"

#include "engine/template.h"

namespace game {

REGISTER_TYPE(NameTitleUi);

void NameTitleUi::OnEnabled() {
  _name->Text = _nameLocale.Text();
  _title->Text = _titleLocale.Text();
}

}  // namespace game
