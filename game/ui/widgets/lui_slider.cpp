#include "game/ui/widgets/lui_slider.h"

#include <algorithm>
#include <cmath>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiSlider);

void LuiSlider::OnCreated() {
  _slider->Changed += {this, &LuiSlider::OnSliderValueChanged};
  _parentScreenName = UiUtils::GetParentScreenName(Owner());
  if (_sliderFill) _sliderFill->Color = _sliderFillColor;
  if (_backgroundFill) _backgroundFill->Color = _backgroundFillColor;
}

void LuiSlider::Initialize(int minValue, int maxValue, const std::string& minText, const std::string& maxText,
                           float backgroundFill) {
  float before = _slider->Value();
  _slider->Min = static_cast<float>(minValue);
  _slider->Max = static_cast<float>(maxValue);
  _slider->SetSilently(_slider->Min);
  if (_slider->Value() != before)
    _slider->Changed.Invoke(_slider->Value());  // the new limits changed it, too
  if (_minText) _minText->Text = minText;
  if (_maxText) _maxText->Text = maxText;
  if (_backgroundFill) _backgroundFill->FillAmount = backgroundFill;
}

int LuiSlider::ValueToInt() const { return RoundHalfEven(_slider->Value()); }

void LuiSlider::OnSliderValueChanged(float value) {
  Sound::PlayOnce(_soundOnChange);
  OnSliderValueChange.Invoke(RoundHalfEven(value));
}

void LuiSlider::OnEnabled() {
  SchemeFollower::OnEnabled();
  auto& inputs = *Managers::PlayerInputs;
  inputs.RegisterControllerUiAction(_parentScreenName, _decrease.Action,
                                    {this, &LuiSlider::OnDecreaseAction});
  inputs.RegisterControllerUiAction(_parentScreenName, _increase.Action,
                                    {this, &LuiSlider::OnIncreaseAction});
}

void LuiSlider::OnDisabled() {
  SchemeFollower::OnDisabled();
  StopHeldAction();
  auto& inputs = *Managers::PlayerInputs;
  inputs.UnregisterControllerUiAction(_parentScreenName, _decrease.Action,
                                      {this, &LuiSlider::OnDecreaseAction});
  inputs.UnregisterControllerUiAction(_parentScreenName, _increase.Action,
                                      {this, &LuiSlider::OnIncreaseAction});
}

void LuiSlider::UpdateControlScheme(const std::string& scheme) {
  _decrease.Update(scheme);
  _increase.Update(scheme);
}

// Holding a button.

void LuiSlider::HandleGamepadAction(const InputContext& context, int direction) {
  if (context.Phase == InputPhase::Started) StartHeldAction(context.Action, direction);
  if (context.Phase == InputPhase::Canceled && _heldAction.Get() == &context.Action) StopHeldAction();
}

void LuiSlider::StartHeldAction(InputAction& action, int direction) {
  StopHeldAction();
  if (!AdjustValue(direction, 1)) return;
  _heldAction = &action;
  _repeating = StartRoutine(Repeat(direction));
}

void LuiSlider::StopHeldAction() {
  StopRoutine(_repeating);
  _heldAction = nullptr;
}

// Until the button is let go, the end is reached, or another screen lies over this one.
Routine LuiSlider::Repeat(int direction) {
  double start = GameClock.realNow;
  co_await RealSeconds(_repeatDelay);
  while (Managers::GlobalUi->CurrentScreenName() == _parentScreenName &&
         AdjustValue(direction, GetStep(GameClock.realNow - start)))
    co_await RealSeconds(_repeatInterval);
  _heldAction = nullptr;
}

bool LuiSlider::AdjustValue(int direction, int step) {
  float value = _slider->Value();
  float next = std::clamp(value + static_cast<float>(direction * step), _slider->Min, _slider->Max);
  if (std::abs(next - value) < 1e-5f) return false;
  _slider->Set(next);
  return direction < 0 ? _slider->Value() > _slider->Min : _slider->Value() < _slider->Max;
}

int LuiSlider::GetStep(double heldDuration) const {
  float largest = std::max(1.f, std::ceil((_slider->Max - _slider->Min) * _maximumStepRangeRatio));
  float growing = static_cast<float>(heldDuration) - _accelerationStartTime;
  float part = _accelerationDuration > 0 ? std::clamp(growing / _accelerationDuration, 0.f, 1.f) : 0;
  return std::max(1, RoundHalfEven(1 + (largest - 1) * part));
}

}  // namespace game
