#include "engine/input/control.h"

#include <SDL2/SDL_keyboard.h>
#include <fmt/format.h>

#include "engine/enum_names.h"

namespace engine {

namespace {
template <class Enum>
int IndexNamed(std::string_view name) {
  auto named = ValueNamed<Enum>(name);
  return named && *named != Enum::Count ? static_cast<int>(*named) : -1;
}
}  // namespace

Control Control::Named(std::string_view path) {
  size_t slash = path.find('/');
  auto device = ValueNamed<DeviceClass>(path.substr(0, slash));
  std::string name(slash == path.npos ? "" : path.substr(slash + 1));
  int index = -1;
  if (device == DeviceClass::Keyboard) index = SDL_GetScancodeFromName(name.c_str());
  if (device == DeviceClass::Mouse) index = IndexNamed<MouseControl>(name);
  if (device == DeviceClass::Gamepad) index = IndexNamed<GamepadControl>(name);
  if (index < 0 || (device == DeviceClass::Keyboard && index == SDL_SCANCODE_UNKNOWN))
    throw ContentError(fmt::format("there is no control '{}'", path));
  return {*device, index};
}

std::string Control::Path() const {
  if (!*this) return "";
  std::string_view name;
  if (Device == DeviceClass::Keyboard) name = SDL_GetScancodeName(static_cast<SDL_Scancode>(Index));
  if (Device == DeviceClass::Mouse) name = NameOf(static_cast<MouseControl>(Index));
  if (Device == DeviceClass::Gamepad) name = NameOf(static_cast<GamepadControl>(Index));
  return fmt::format("{}/{}", NameOf(Device), name);
}

void ReadAuthored(AuthoredValue value, Control& field, TemplateLoader&) {
  field = Control::Named(value.Text());
}

}  // namespace engine
