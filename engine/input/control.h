#pragma once

#include <string>
#include <string_view>

#include "engine/authored.h"

namespace engine {

enum class DeviceClass { Keyboard, Mouse, Gamepad, Touchscreen };

enum class MouseControl { Left = 1, Middle, Right, Back, Forward, Count };  // as SDL counts them

// By their places, not by what a maker printed on them. Buttons and axes stand in SDL's order.
enum class GamepadControl {
  South,
  East,
  West,
  North,
  Back,
  Guide,
  Start,
  LeftStickPress,
  RightStickPress,
  LeftShoulder,
  RightShoulder,
  DpadUp,
  DpadDown,
  DpadLeft,
  DpadRight,
  Misc,
  Paddle1,
  Paddle2,
  Paddle3,
  Paddle4,
  Touchpad,
  LeftStickX,
  LeftStickY,
  RightStickX,
  RightStickY,
  LeftTrigger,
  RightTrigger,
  Count,
  LeftStick,  // these have two dimensions, made of the others
  RightStick,
  Dpad
};

// Something that can be pressed or moved, as content names it: "Keyboard/W", "Mouse/Left",
// "Gamepad/LeftStick". Keys have SDL's names and stay in their place on other layouts of the keyboard.
struct Control {
  DeviceClass Device = DeviceClass::Keyboard;
  int Index = 0;  // 0 on the keyboard: no control

  constexpr Control() = default;
  constexpr Control(DeviceClass device, int index) : Device(device), Index(index) {}
  constexpr Control(MouseControl control) : Control(DeviceClass::Mouse, static_cast<int>(control)) {}
  constexpr Control(GamepadControl control) : Control(DeviceClass::Gamepad, static_cast<int>(control)) {}
  static Control Named(std::string_view path);  // an unknown one is an error

  std::string Path() const;
  constexpr explicit operator bool() const { return *this != Control(); }
  friend constexpr bool operator==(Control, Control) = default;
};

void ReadAuthored(AuthoredValue value, Control& field, TemplateLoader&);

}  // namespace engine
