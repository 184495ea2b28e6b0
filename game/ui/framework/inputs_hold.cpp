#include "game/ui/framework/inputs_hold.h"

#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

void InputsHold::Set(UiInputsState state) {
  if (!_ui) {
    _ui = Managers::GlobalUi;
    _state = UiInputsState::Base;
  }
  if (!_ui || state == _state) return;
  auto before = std::exchange(_state, state);
  _ui->ChangeInputsHold(before, state);
}

void InputsHold::TakeOver() {
  if (Managers::GlobalUi) Managers::GlobalUi->LeavePauses();
  Set(UiInputsState::NoInputs);
}

}  // namespace game
