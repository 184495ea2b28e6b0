#include "game/player/hud/player_basic_inputs_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/player/hud/on_screen_stick.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

REGISTER_TYPE(PlayerBasicInputsUiHandler);

void PlayerBasicInputsUiHandler::OnCreated() { Managers::Player->BasicInputsUi = this; }

void PlayerBasicInputsUiHandler::OnStarted() {
  SetCurrentStickStyle(Managers::Settings->GetPreferredStickStyle());
  Managers::Player->Player()->UpdateInteractButton();
}

void PlayerBasicInputsUiHandler::SetCurrentStickStyle(StickStyle style) { _movementStick->Initialize(style); }

void PlayerBasicInputsUiHandler::ToggleInteractButton(bool toggle, PlayerInteractionType interactionType) {
  _interactButton->Owner().SetActive(toggle);
  _interactHint->SetActive(toggle);
  if (!toggle) return;
  auto own = std::ranges::find(_actionIcons, interactionType, &ActionIconPerInteractionType::InteractionType);
  _interactButtonImage->Sprite = _interactHintImage->Sprite = own == _actionIcons.end() ? nullptr : own->Icon;
}

void PlayerBasicInputsUiHandler::OnUseInteract() { Managers::PlayerInputs->OnUseInteract(); }

}  // namespace game
