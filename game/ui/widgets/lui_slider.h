#pragma once

#include <string>

#include "engine/sound/sound.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/action_hint.h"
#include "game/ui/controls/scheme_followers.h"

namespace game {

// A slider of whole numbers. A gamepad steps it, and the longer the button is held, the faster.
class LuiSlider : public SchemeFollower {
 public:
  AUTHORED(SchemeFollower, _slider, _backgroundFillColor, _sliderFillColor, _backgroundFill, _sliderFill,
           _minText, _maxText, _soundOnChange, _decrease, _increase, _repeatDelay, _repeatInterval,
           _accelerationStartTime, _accelerationDuration, _maximumStepRangeRatio)

  engine::SafeAction<int> OnSliderValueChange;

  // The background can show another amount, such as what is owned already.
  void Initialize(int minValue, int maxValue, const std::string& minText, const std::string& maxText,
                  float backgroundFill);
  int ValueToInt() const;
  void SetValue(int value) { _slider->Set(static_cast<float>(value)); }
  int GetStep(double heldDuration) const;

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<engine::Slider> _slider;
  engine::Color _backgroundFillColor, _sliderFillColor;
  Ref<engine::Image> _backgroundFill, _sliderFill;
  Ref<engine::Label> _minText, _maxText;
  Ref<engine::SoundEvent> _soundOnChange;
  ActionHint _decrease, _increase;
  float _repeatDelay = 0.4f, _repeatInterval = 0.1f;
  float _accelerationStartTime = 0.8f,
        _accelerationDuration = 2;      // until the steps have grown to their full size
  float _maximumStepRangeRatio = 0.1f;  // of the whole range

  std::string _parentScreenName;
  Ref<engine::InputAction> _heldAction;
  engine::RoutineHandle _repeating;

  bool AdjustValue(int direction, int step);  // whether it can go on that way
  void StartHeldAction(engine::InputAction& action, int direction);
  void StopHeldAction();
  Routine Repeat(int direction);
  void HandleGamepadAction(const engine::InputContext& context, int direction);
  void OnDecreaseAction(const engine::InputContext& context) { HandleGamepadAction(context, -1); }
  void OnIncreaseAction(const engine::InputContext& context) { HandleGamepadAction(context, 1); }
  void OnSliderValueChanged(float value);
  void UpdateControlScheme(const std::string& currentControlScheme) override;
};

}  // namespace game
