#include "game/ui/framework/inputs_hold.h"

#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

void InputsHold::Set(UiInputsState state, CharacterActions permitted) {
  if (!_ui) {
    _ui = Managers::GlobalUi;
    _state = UiInputsState::Base;
  }
  if (!_character) {
    _character = Managers::PlayerInputs;
    _permitted = AllActions;
  }
  if (auto before = std::exchange(_permitted, permitted); _character && permitted != before)
    _character->ChangeInputsHold(before, permitted);
  if (auto before = std::exchange(_state, state); _ui && state != before)
    _ui->ChangeInputsHold(before, state);
}

void InputsHold::TakeOver() {
  Managers::GlobalUi->LeavePauses();
  Set(UiInputsState::NoInputs, NoActions);
}

}  // namespace game
