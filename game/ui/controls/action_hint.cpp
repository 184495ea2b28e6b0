/*
 * Shows the part of a shortcut's hint that fits the control scheme and hides the other; on touch,
 * or without an action, both are hidden.
 */
#include "game/ui/controls/action_hint.h"

#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"

namespace game {

void ActionHint::Update(const std::string& currentControlScheme) const {
  if (HintParent) HintParent->SetActive(Action && currentControlScheme == engine::control_scheme::Gamepad);
  if (KeyHint) KeyHint->SetActive(Action && currentControlScheme == engine::control_scheme::KeyboardAndMouse);
  if (Hint && Action) Hint->Sprite = Managers::PlayerInputs->GetGlyphForAction(Action);
}

}  // namespace game
