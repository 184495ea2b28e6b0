#include <algorithm>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/input/input.h"
#include "engine/rounding.h"
#include "tools/driver/driver.h"

namespace driver {

using namespace engine;

namespace {

std::optional<int> FingerOf(const std::string& control) {
  if (!control.starts_with("Touch/")) return {};
  return Truncated(ToNumber(control.substr(6), "the finger"));
}
void Touch(Driver& driver, int finger, Vec2 place) {
  bool isNew = driver.Fingers.insert_or_assign(finger, place).second;
  Input::Current().SetTouch(finger, isNew ? TouchPhase::Began : TouchPhase::Moved, place);
}
void Move(const std::string& path, Vec2 value) {
  auto& input = Input::Current();
  Control control = Control::Named(path);
  auto isGamepad = [](const InputDevice& device) { return device.Class == DeviceClass::Gamepad; };
  if (control.Device == DeviceClass::Gamepad && std::ranges::none_of(input.Devices(), isGamepad))
    input.ConnectGamepad({});
  input.Set(control, value);
}
void LetGo(Driver& driver, const std::string& control) {
  auto finger = FingerOf(control);
  if (!finger) return Move(control, {});
  auto place = driver.Fingers.find(*finger);
  if (place == driver.Fingers.end()) throw OperationInvalid(control + " doesn't touch the screen");
  Input::Current().SetTouch(*finger, TouchPhase::Ended, place->second);
  driver.Fingers.erase(place);
}

Json Press(Driver& driver, Words& words) {
  const std::string& control = words.Next("CONTROL");
  double seconds = words.Number("S", 0);
  words.CheckOver();
  Move(control, {1, 0});
  driver.Pass(seconds);
  LetGo(driver, control);
  driver.PassFrame();
  return {};
}
Json Hold(Driver& driver, Words& words) {
  const std::string& control = words.Next("CONTROL");
  if (auto finger = FingerOf(control)) {
    Touch(driver, *finger, words.Point());
  } else {
    auto x = static_cast<float>(words.Number("X", 1));
    Move(control, {x, static_cast<float>(words.Number("Y", 0))});
  }
  words.CheckOver();
  return {};
}
Json Release(Driver& driver, Words& words) {
  LetGo(driver, words.Next("CONTROL"));
  words.CheckOver();
  return {};
}
Json Tap(Driver& driver, Words& words) {
  Vec2 place;
  const std::string& first = words.Next("ID, or X Y");
  if (words.AreOver()) {
    Json shown = StateReport::Of("element", first);
    if (shown.at("covered")) throw OperationInvalid(first + " is covered where a finger would touch it");
    place = {shown.at("position").at(0), shown.at("position").at(1)};
  } else {
    place = {static_cast<float>(ToNumber(first, "X")), static_cast<float>(words.Number("Y"))};
  }
  words.CheckOver();
  constexpr int Thumb = 0;
  Touch(driver, Thumb, place);
  LetGo(driver, "Touch/0");
  driver.PassFrame();  // in which it begins,
  driver.PassFrame();  // and in which it ends
  return {};
}
Json Point(Driver&, Words& words) {
  Input::Current().SetPointer(words.Point());
  words.CheckOver();
  return {};
}
Json Write(Driver& driver, Words& words) {
  Input::Current().Write(words.Next("TEXT"));
  words.CheckOver();
  driver.PassFrame();
  return {};
}

}  // namespace

const Commands HandCommands = {
    {"press", "CONTROL [S]", "presses it for a moment, or for S seconds", &Press},
    {"hold", "CONTROL [X Y]", "presses or moves it, and leaves it so", &Hold},
    {"release", "CONTROL", "lets it go", &Release},
    {"tap", "ID | X Y", "taps the element of the interface with that id, or that place", &Tap},
    {"point", "X Y", "moves the mouse there", &Point},
    {"write", "TEXT", "writes it where the player is writing", &Write}};

}  // namespace driver
