#include "game/ui/controls/focus.h"

#include "engine/template.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/ui.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GoesOnWithButton);

bool ShowsFocus() {
  auto* dispatcher = Ui::Current().ActiveDispatcher();
  return dispatcher && dispatcher->ShowsSelection();
}

bool HasFocus(const SceneObject& object) {
  auto* dispatcher = Ui::Current().ActiveDispatcher();
  return dispatcher && dispatcher->Selected() && dispatcher->Selected()->IsBelow(object);
}

Selectable* FocusedControl() {
  auto* dispatcher = Ui::Current().ActiveDispatcher();
  return dispatcher && dispatcher->Selected() ? dispatcher->Selected()->Find<Selectable>() : nullptr;
}

void GoOnWithButton(const std::string& buttonId) {
  auto* button = Managers::GlobalUi->ButtonOf(buttonId);
  if (ShowsFocus() && button && button->Interactable()) button->Button()->Select();
}

}  // namespace game
