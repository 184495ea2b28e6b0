#include "game/player/hud/main_skill_button_input.h"

#include "engine/template.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/ui.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MainSkillButtonInput);

bool MainSkillButtonInput::CanUseButton() const {
  return _button->IsActiveAndEnabled() && _button->Interactable();
}

bool MainSkillButtonInput::IsHeldBy(const PointerEvent& event) const {
  return event.Button == MouseControl::Left && event.Pointer == _pointerId;
}

void MainSkillButtonInput::OnPointerDown(PointerEvent& event) {
  LetGoIfEnded();  // which makes room for this one
  if (event.Button != MouseControl::Left || _pointerId || !CanUseButton()) return;
  if (Managers::PlayerInputs->BeginMainActionPointer(event.Position)) _pointerId = event.Pointer;
}

void MainSkillButtonInput::OnDrag(PointerEvent& event) {
  if (!IsHeldBy(event)) return;
  if (!CanUseButton()) return CancelPointer();
  Managers::PlayerInputs->UpdateMainActionPointer(event.Position);
}

void MainSkillButtonInput::OnPointerUp(PointerEvent& event) {
  if (!IsHeldBy(event)) return;
  if (event.IsCanceled || !CanUseButton()) return CancelPointer();
  _pointerId.reset();
  Managers::PlayerInputs->EndMainActionPointer(event.Position);
}

// Whoever kept his finger there while he might not strike goes on as soon as he may.
void MainSkillButtonInput::OnUpdate() {
  LetGoIfEnded();
  const auto& inputs = *Managers::PlayerInputs;
  if (!_pointerId && CanUseButton() && inputs.CanUseMainAction() && inputs.TakesMainActionPointer())
    if (auto* dispatcher = Ui::Current().ActiveDispatcher()) dispatcher->PressAgain(Owner());
}

void MainSkillButtonInput::LetGoIfEnded() {
  if (_pointerId && (!CanUseButton() || !Managers::PlayerInputs->IsMainActionPointerHeld())) CancelPointer();
}

void MainSkillButtonInput::CancelPointer() {
  if (!_pointerId) return;
  _pointerId.reset();
  Managers::PlayerInputs->CancelMainActionInput();
}

}  // namespace game
