#include "game/ui/framework/lui_tooltip.h"

#include "engine/drawing/screen.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiTooltip);
REGISTER_TYPE(LuiBubbleTooltip);

void LuiTooltip::OnCreated() {
  if (!_hasBeenDisplayed) Owner().SetActive(false);
}

void LuiTooltip::Display(const SceneObject* pressPosition, bool placeOnTransformPosition) {
  _hasBeenDisplayed = true;
  Owner().SetActive(true);
  if (pressPosition) {
    auto* rect = LayoutRect::Of(*pressPosition);
    Vec2 pressed = rect ? rect->ToScreen({}) : pressPosition->Position();
    placeOnTransformPosition ? Place({0.5f, 0.5f}, pressed) : AdjustTooltipPosition(pressed);
  }
  Managers::GlobalUi->RegisterOpenedScreen(*this);
  Sound::PlayOnce(_showSound);
  if (!_restingPlace || HasFocus(Owner())) return;
  Opener = ShowsFocus() ? FocusedControl() : nullptr;
  if (ShowsFocus()) _restingPlace->Select();
}

void LuiTooltip::AdjustTooltipPosition(Vec2 pressed) {
  Vec2 screen = Screen::CurrentSize();
  bool goesRight = pressed.x < screen.x * 0.45f;
  float third = screen.y / 3, height = pressed.y < third ? 0 : pressed.y < 2 * third ? 0.5f : 1;
  constexpr float Gap = 30;
  Place({goesRight ? 0.f : 1.f, height}, pressed + Vec2{goesRight ? Gap : -Gap, 0});
}

void LuiTooltip::Place(Vec2 pivot, Vec2 position) {
  LayoutRect::Of(Owner())->Anchor.Pivot = pivot;
  Owner().SetPosition(position);
}

void LuiTooltip::Hide() {
  if (!Owner().IsActiveSelf()) return;
  OnHiding.Invoke();
  bool hadFocus = HasFocus(Owner());
  Owner().SetActive(false);
  if (hadFocus && Opener) Opener->Select();
  Managers::GlobalUi->ToggleTooltipBlackBackground(false);
  Sound::PlayOnce(_hideSound);
}

// Also together with the screen that it is on: back is for what the player sees.
void LuiTooltip::OnDisabled() { Managers::GlobalUi->UnregisterClosedScreen(*this); }

}  // namespace game
