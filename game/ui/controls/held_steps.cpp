#include "game/ui/controls/held_steps.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HeldSteps);

void HeldSteps::OnCreated() { _parentScreenName = UiUtils::GetParentScreenName(Owner()); }

void HeldSteps::OnEnabled() {
  SchemeFollower::OnEnabled();
  auto& inputs = *Managers::PlayerInputs;
  inputs.RegisterControllerUiAction(_parentScreenName, _previous.Action,
                                    {this, &HeldSteps::OnPreviousAction});
  inputs.RegisterControllerUiAction(_parentScreenName, _next.Action, {this, &HeldSteps::OnNextAction});
}

void HeldSteps::OnDisabled() {
  SchemeFollower::OnDisabled();
  Stop();
  auto& inputs = *Managers::PlayerInputs;
  inputs.UnregisterControllerUiAction(_parentScreenName, _previous.Action,
                                      {this, &HeldSteps::OnPreviousAction});
  inputs.UnregisterControllerUiAction(_parentScreenName, _next.Action, {this, &HeldSteps::OnNextAction});
}

void HeldSteps::UpdateControlScheme(const std::string& currentControlScheme) {
  _previous.Update(currentControlScheme);
  _next.Update(currentControlScheme);
}

void HeldSteps::HearStep(const InputContext& context, int direction) {
  if (context.Phase == InputPhase::Canceled && _heldAction.Get() == &context.Action) Stop();
  if (context.Phase != InputPhase::Started) return;
  Stop();
  if (!Step(direction)) return;
  _heldAction = &context.Action;
  _repeating = StartRoutine(Repeat(direction));
}

// Until another screen lies over this one, too.
Routine HeldSteps::Repeat(int direction) {
  co_await RealSeconds(_repeatDelay);
  while (Managers::GlobalUi->CurrentScreenName() == _parentScreenName && Step(direction))
    co_await RealSeconds(_repeatInterval);
  _heldAction = nullptr;
}

void HeldSteps::Stop() {
  StopRoutine(_repeating);
  _heldAction = nullptr;
}

}  // namespace game
