#include "game/ui/widgets/lui_toggle.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiToggle);

// The knob is authored on one side, and mirrored to the other.
void LuiToggle::Initialize() {
  if (std::exchange(_isInitialized, true)) return;
  if (Toggle()) Toggle()->Changed += {this, &LuiToggle::HearToggle};
  _toggleValue = GetCurrentValue();
  _handleOffPosition = _toggleValue ? -_handle->Position : _handle->Position;
  _handleOnPosition = -_handleOffPosition;
  ApplyVisualState(_toggleValue, false);
}

void LuiToggle::ApplyVisualState(bool isOn, bool animate) {
  _sequence.Kill();
  float duration = animate ? _duration : 0;
  auto color = [&](const Ref<Graphic>& part, bool isLit) {
    if (part)
      _sequence.Join(
          TweenTo(*part, &Graphic::Color, isLit ? _onColor : _offColor, duration, Ease::CircularInOut));
  };
  _sequence = TweenTo(*_handle, &LayoutRect::Position, isOn ? _handleOnPosition : _handleOffPosition,
                      duration, Ease::CircularInOut);
  color(_leftIcon, !isOn);
  color(_leftText, !isOn);
  color(_rightIcon, isOn);
  color(_rightText, isOn);
  _sequence.OnRealTime();  // menus stop the game's
}

void LuiToggle::SetValue(bool value, bool animate) {
  Initialize();
  _toggleValue = value;
  ApplyVisualState(value, animate);
  if (!animate) return;
  OnValueChanged.Invoke(value);
  Sound::PlayOnce(_soundOnTap);
}

void LuiToggle::InitializeToggleState(bool toggle) {
  Initialize();
  if (Toggle()) Toggle()->SetSilently(toggle);
  SetValue(toggle, false);
}

void LuiToggle::OnPointerClick(PointerEvent& event) {
  if (!Toggle() && event.Button == MouseControl::Left) SetValue(!_toggleValue, true);
}

void LuiToggle::HearShortcut(const InputContext& context) {
  if (context.Phase != InputPhase::Performed) return;
  bool value = !GetCurrentValue();
  if (Toggle()) Toggle()->SetSilently(value);
  SetValue(value, true);
}

void LuiToggle::OnEnabled() {
  SchemeFollower::OnEnabled();
  ApplyVisualState(GetCurrentValue(), false);
  _screenOfShortcut = UiUtils::GetParentScreenName(Owner());
  Managers::PlayerInputs->RegisterControllerUiAction(_screenOfShortcut, _controllerInput,
                                                     {this, &LuiToggle::HearShortcut});
}

void LuiToggle::OnDisabled() {
  SchemeFollower::OnDisabled();
  Managers::PlayerInputs->UnregisterControllerUiAction(_screenOfShortcut, _controllerInput,
                                                       {this, &LuiToggle::HearShortcut});
}

void LuiToggle::UpdateControlScheme(const std::string& scheme) {
  if (!_controllerGlyph) return;
  _controllerGlyph->Owner().SetActive(_controllerInput && scheme == control_scheme::Gamepad);
  _controllerGlyph->Sprite = Managers::PlayerInputs->GetGlyphForAction(_controllerInput);
}

}  // namespace game
