#include "game/ui/controls/scheme_followers.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/text/languages.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(ControllerLocalizedString);
REGISTER_TYPE(ControllerLocalizedGameobject);
REGISTER_TYPE(LuiControllerGlyphDisplay, Image);
REGISTER_TYPE(LuiSelectableUiElement);
REGISTER_TYPE(LuiControllerScrollBarHandler, Slider);
REGISTER_TYPE(LuiRebindButton);

namespace {
bool Holds(const std::vector<LuiControlScheme>& schemes, const std::string& name) {
  return std::ranges::any_of(schemes, [&](auto scheme) { return GetPlayerInputName(scheme) == name; });
}
}  // namespace

void SchemeFollower::OnEnabled() {
  Managers::PlayerInputs->OnControlsChangedEvent += {this, &SchemeFollower::Hear};
  UpdateControlScheme(PlayerInputsManager::CurrentControlScheme());
}
void SchemeFollower::OnDisabled() {
  Managers::PlayerInputs->OnControlsChangedEvent -= {this, &SchemeFollower::Hear};
}

void ControllerLocalizedString::OnEnabled() {
  SchemeFollower::OnEnabled();
  LanguageTable::Current().Changed += {this, &ControllerLocalizedString::SetText};
}
void ControllerLocalizedString::OnDisabled() {
  SchemeFollower::OnDisabled();
  LanguageTable::Current().Changed -= {this, &ControllerLocalizedString::SetText};
}

void ControllerLocalizedString::UpdateControlScheme(const std::string& scheme) {
  auto entry = std::ranges::find_if(_localizedStrings,
                                    [&](auto& entry) { return Holds(entry.ControlSchemes, scheme); });
  bool isFound = entry != _localizedStrings.end();
  if (!isFound) Log::Error("No localized string configured for control scheme '" + scheme + "'.", Name());
  _currentLocalizedString = isFound ? entry->LocalizedString : LocalizedText();
  SetText();
}

void ControllerLocalizedGameobject::UpdateControlScheme(const std::string& scheme) {
  for (auto& entry : _entries)
    for (auto& object : entry.Objects) object->SetActive(Holds(entry.ControlSchemes, scheme));
}

void LuiControllerGlyphDisplay::OnCreated() {
  Managers::PlayerInputs->OnControlsChangedEvent += {this, &LuiControllerGlyphDisplay::UpdateState};
}
void LuiControllerGlyphDisplay::OnEnabled() { UpdateState(PlayerInputsManager::CurrentControlScheme()); }
void LuiControllerGlyphDisplay::UpdateState(const std::string& scheme) {
  Get<Image>().Sprite = Managers::PlayerInputs->GetGlyphForAction(_action);
  Owner().SetActive(scheme == control_scheme::Gamepad);
}

void LuiSelectableUiElement::UpdateControlScheme(const std::string& scheme) {
  auto* selectable = Find<Selectable>();
  SetShown(_selectionGraphics, scheme == control_scheme::Gamepad && selectable && selectable->IsSelected());
}
void LuiSelectableUiElement::OnSelect() {
  SetShown(_selectionGraphics, PlayerInputsManager::IsUsingGamepad());
}
void LuiSelectableUiElement::OnDeselect() { SetShown(_selectionGraphics, false); }

void LuiControllerScrollBarHandler::OnUpdate() {
  float way = _scrollAction->Axis() * _scrollSpeed * GameClock.realDelta;
  auto& scrollbar = Get<Slider>();
  if (way != 0) scrollbar.Set(std::clamp(scrollbar.Value() + way, 0.f, 1.f));
}

// Rebinding.

void LuiRebindButton::OnCreated() {
  UpdateControllerGlyph();
  Managers::Settings->OnActionRebind += {this, &LuiRebindButton::UpdateControllerGlyph};
}

void LuiRebindButton::UpdateControllerGlyph() {
  _controllerGlyph->Sprite = Managers::PlayerInputs->GetGlyphForAction(_action);
}

void LuiRebindButton::RebindButton() {
  auto binding = std::ranges::find_if(_action->Bindings,
                                      [&](auto& binding) { return binding.Group() == _controlScheme; });
  if (binding == _action->Bindings.end()) throw OperationInvalid("the action has no control to be changed");
  if (_isRebinding) return;
  _isRebinding = true;
  _begunInFrame = GameClock.frame;
  _binding = static_cast<size_t>(binding - _action->Bindings.begin());
  _previousBinding = binding->EffectivePath();

  std::vector<Control> allowed;
  for (auto& path : Managers::Settings->ValidGamepadBindings) allowed.push_back(Control::Named(path));
  Input::Current().Rebind(*_action, _binding, std::move(allowed), {this, &LuiRebindButton::RebindCompleted});
  _inputs.Set(UiInputsState::NoInputs);
  ShowRequest(true);
}

void LuiRebindButton::ShowRequest(bool isShown) {
  if (!_request) return;
  _request->SetActive(isShown);
  _controllerGlyph->Owner().SetActive(!isShown);
}

void LuiRebindButton::RebindCompleted() {
  Control chosen = _action->Bindings[_binding].EffectivePath();
  for (auto& other : Managers::Settings->RebindableGamepadActions)
    if (other != _action && _binding < other->Bindings.size() &&
        other->Bindings[_binding].EffectivePath() == chosen) {
      Input::Current().Choose(*other, _binding, _previousBinding);
      break;
    }
  Managers::Settings->OnActionRebind.Invoke();
  End();
}

void LuiRebindButton::OnUpdate() {
  if (!_isRebinding || _begunInFrame == GameClock.frame) return;
  auto& input = Input::Current();
  bool hasGamepad = Contains(input.Devices(), DeviceClass::Gamepad, &InputDevice::Class);
  bool isTouched = Contains(input.Touches(), TouchPhase::Began, &ScreenTouch::Phase);
  static const Control Escape = Control::Named("Keyboard/Escape");
  if (!hasGamepad || isTouched || input.WasPressed(MouseControl::Left) || input.WasPressed(Escape))
    CancelRebinding();
}

void LuiRebindButton::CancelRebinding() {
  if (!_isRebinding) return;
  Input::Current().CancelRebinding();
  Managers::PlayerInputs->UseUpPresses();
  End();
}

void LuiRebindButton::End() {
  _isRebinding = false;
  ShowRequest(false);
  _inputs.Release();
}

}  // namespace game
