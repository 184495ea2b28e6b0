#include "engine/input/input_action.h"

#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/world.h"

namespace engine {

REGISTER_TYPE(InputAction);
REGISTER_TYPE(InputActionMap);
REGISTER_TYPE(InputActionMaps);

// Triggers flutter: a button that is down stays down a little longer than it needs to get there.
constexpr float PressPoint = 0.5f, ReleasePoint = 0.375f;

const std::string& InputBinding::Group() const {
  auto device = (Path ? Path : Up ? Up : Left).Device;
  return device == DeviceClass::Gamepad ? control_scheme::Gamepad : control_scheme::KeyboardAndMouse;
}

Vec2 InputAction::ReadBindings() const {
  auto& input = Input::Current();
  Vec2 strongest;
  for (const auto& binding : Bindings) {
    Vec2 value;
    if (Control path = binding.EffectivePath()) {
      value = input.Value(path);
    } else {
      Vec2 keys{input.Value(binding.Right).x - input.Value(binding.Left).x,
                input.Value(binding.Up).x - input.Value(binding.Down).x};
      value = keys.Shortened(1);
    }
    if (value.SquaredLength() > strongest.SquaredLength()) strongest = value;
  }
  if (Kind == InputKind::Axis) return {strongest.x + strongest.y, 0};
  if (Kind == InputKind::Button)
    return {strongest.Length() >= (_isDown ? ReleasePoint : PressPoint) ? 1.f : 0, 0};
  return strongest;
}

void InputAction::Refresh() {
  Vec2 value = ReadBindings();
  bool wasDown = std::exchange(_isDown, value != Vec2());
  if (!_isDown) _waitsForRelease = false;
  if (!_isEnabled && !wasDown) _waitsForRelease = _isDown && Kind == InputKind::Button;
  if (!_isEnabled || _waitsForRelease) value = {};
  if (value == _value) return;
  bool wasHeld = IsHeld();
  _value = value;
  if (!wasHeld) Tell(InputPhase::Started);
  if (_value == value)
    Tell(IsHeld() ? InputPhase::Performed : InputPhase::Canceled);  // unless it was switched off
}

void InputAction::Tell(InputPhase phase) {
  Guarded(nullptr, "the input " + AssetName(), [&] { Changed.Invoke({*this, phase}); });
}

void InputAction::SetEnabled(bool isEnabled) {
  _isEnabled = isEnabled;
  if (isEnabled && Kind == InputKind::Button && !GoesOn) _waitsForRelease = true;  // what it did is done
  Refresh();
}

void InputActionMap::SetEnabled(bool isEnabled) {
  if (std::exchange(_isEnabled, isEnabled) == isEnabled) return;
  for (auto& action : Actions) action->SetEnabled(isEnabled);
}

}  // namespace engine
