#include "engine/input/input.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/drawing/screen.h"
#include "engine/enum_names.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/world.h"

namespace engine {

using enum GamepadControl;

namespace {
constexpr float StickRest = 0.125f, StickEnd = 0.925f;  // worn sticks neither rest at 0 nor reach 1

Vec2 OfStick(Vec2 raw) {
  float length = raw.Length();
  if (length <= StickRest) return {};
  return raw / length * std::min((length - StickRest) / (StickEnd - StickRest), 1.f);
}

constexpr int IndexOf(GamepadControl control) { return static_cast<int>(control); }
static_assert(IndexOf(LeftStickX) == SDL_CONTROLLER_BUTTON_MAX);
static_assert(IndexOf(GamepadControl::Count) == IndexOf(LeftStickX) + SDL_CONTROLLER_AXIS_MAX);

bool IsHalfOfStick(Control control) {
  return control == LeftStickX || control == LeftStickY || control == RightStickX || control == RightStickY;
}

constexpr float LongestAxis = 32767;
Vec2 AxisValue(int axis, int raw) {  // ours point up
  bool pointsDown = axis == SDL_CONTROLLER_AXIS_LEFTY || axis == SDL_CONTROLLER_AXIS_RIGHTY;
  return {(pointsDown ? -raw : raw) / LongestAxis, 0};
}
Control ButtonControl(int button) { return static_cast<GamepadControl>(button); }
Control AxisControl(int axis) { return static_cast<GamepadControl>(IndexOf(LeftStickX) + axis); }

Vec2 OnScreen(float x, float y) {  // from parts of the width and height, counted from the top
  Vec2 size = Screen::Current().Size();
  return {x * size.x, (1 - y) * size.y};
}
Vec2 OnScreen(int x, int y, uint32_t window) {
  int width = 1, height = 1;
  SDL_GetWindowSize(SDL_GetWindowFromID(window), &width, &height);
  return OnScreen(static_cast<float>(x) / width, static_cast<float>(y) / height);
}

InputDevice Describe(SDL_GameController* gamepad) {
  InputDevice device;
  device.Id = SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(gamepad));
  if (auto* name = SDL_GameControllerName(gamepad)) device.Product = name;
  switch (SDL_GameControllerGetVendor(gamepad)) {
    case 0x045e:
      device.Maker = "Microsoft";
      break;
    case 0x054c:
      device.Maker = "Sony";
      break;
    case 0x057e:
      device.Maker = "Nintendo";
      break;
  }
  switch (SDL_GameControllerGetType(gamepad)) {
    case SDL_CONTROLLER_TYPE_XBOX360:
    case SDL_CONTROLLER_TYPE_XBOXONE:
      device.Layouts = {"XInputController"};
      break;
    case SDL_CONTROLLER_TYPE_PS3:
    case SDL_CONTROLLER_TYPE_PS4:
    case SDL_CONTROLLER_TYPE_PS5:
      device.Layouts = {"DualShockGamepad"};
      break;
    case SDL_CONTROLLER_TYPE_NINTENDO_SWITCH_PRO:
      device.Layouts = {"SwitchProControllerHID"};
      break;
    default:
      break;
  }
  return device;
}
}  // namespace

bool InputDevice::IsBasedOn(std::string_view layout) const {
  return std::find(Layouts.begin(), Layouts.end(), layout) != Layouts.end();
}

Input::Input(std::filesystem::path choicesFile) : _choicesFile(std::move(choicesFile)) {
  Connect(DeviceClass::Keyboard, SDL_NUM_SCANCODES);
  Connect(DeviceClass::Mouse, static_cast<size_t>(MouseControl::Count));

  auto& world = World::Current();
  world.At(FramePhase::Input) += {this, &Input::Step};
  world.FocusLost += {this, &Input::ReleaseAll};
  world.Paused += {this, [this](bool) { ReleaseAll(); }};

  if (!Assets::Exists() || !Assets::Current().Has("InputActions")) return;
  _maps = Assets::Current().Load<InputActionMaps>("InputActions");
  ReadChoices();
  for (auto& map : _maps->Maps) map->SetEnabled(true);
}

Input::~Input() {
  for (auto& device : _devices)
    if (device.Class == DeviceClass::Gamepad)
      if (auto* gamepad = SDL_GameControllerFromInstanceID(device.Id)) SDL_GameControllerClose(gamepad);
  if (_phone) SDL_HapticClose(_phone);
  if (_isListening) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

// Each frame.

void Input::Step() {
  _pressed.clear();
  _wheel = std::exchange(_wheelNews, {});
  std::swap(_written, _writtenNews);
  _writtenNews.clear();
  StepTouches();
  std::swap(_news, _newsOfThisFrame);  // what handlers set counts in the next frame
  for (size_t i = 0; i < _newsOfThisFrame.size(); ++i) {
    Take(_newsOfThisFrame[i]);
    // A stick tells its two halves one after the other, and only both together are a direction.
    bool hasOtherHalf = i + 1 < _newsOfThisFrame.size() && IsHalfOfStick(_newsOfThisFrame[i + 1].control);
    if (!hasOtherHalf || !IsHalfOfStick(_newsOfThisFrame[i].control)) RefreshActions();
  }
  _newsOfThisFrame.clear();
}

void Input::StepTouches() {
  std::erase_if(_touches, [](const ScreenTouch& touch) { return touch.Phase >= TouchPhase::Ended; });
  for (auto& touch : _touches) touch.Phase = TouchPhase::Stationary;
  std::erase_if(_touchNews, [this](const ScreenTouch& news) { return Take(news); });
}

// False keeps the news for the next frame: whoever looks once a frame must see a short tap begin and end.
bool Input::Take(const ScreenTouch& news) {
  auto touch =
      std::find_if(_touches.begin(), _touches.end(), [&](auto& other) { return other.Id == news.Id; });
  if (touch == _touches.end()) {
    _touches.push_back(news);
    UseScheme(control_scheme::Touch);
    return true;
  }
  if (touch->Phase == TouchPhase::Began) return false;
  *touch = news;
  return true;
}

void Input::Take(const News& news) {
  auto* device = DeviceOf(news.control, news.gamepad);
  if (!device) return;  // unplugged since
  float& value = device->Values[news.control.Index];
  bool isPressed = std::abs(news.value) >= 0.5f && std::abs(value) < 0.5f;
  value = news.value;
  if (isPressed) {
    _pressed.push_back(news.control);
    UseScheme(news.control.Device == DeviceClass::Gamepad ? control_scheme::Gamepad
                                                          : control_scheme::KeyboardAndMouse);
    if (_rebinding) TakeForRebinding(news.control);
  }
}

void Input::UseScheme(const std::string& scheme) {
  if (std::exchange(_scheme, &scheme) == &scheme) return;
  Guarded(nullptr, "a handler of SchemeChanged", [&] { SchemeChanged.Invoke(scheme); });
}

void Input::RefreshActions() {
  ForEachAction([](InputAction& action) { action.Refresh(); });
}

void Input::ReleaseAll() {
  _news.clear();
  for (auto& device : _devices) std::fill(device.Values.begin(), device.Values.end(), 0.f);
  for (Finger& finger : std::exchange(_fingers, {})) {
    finger.touch.Phase = TouchPhase::Canceled;
    _touchNews.push_back(finger.touch);
  }
  RefreshActions();
}

// Polls.

Vec2 Input::ValueOn(const InputDevice& device, Control control) {
  auto value = [&](GamepadControl part) { return device.Values[IndexOf(part)]; };
  if (device.Class == DeviceClass::Gamepad) switch (static_cast<GamepadControl>(control.Index)) {
      case LeftStick:
        return OfStick({value(LeftStickX), value(LeftStickY)});
      case RightStick:
        return OfStick({value(RightStickX), value(RightStickY)});
      case LeftStickX:
        return {ValueOn(device, LeftStick).x, 0};
      case LeftStickY:
        return {ValueOn(device, LeftStick).y, 0};
      case RightStickX:
        return {ValueOn(device, RightStick).x, 0};
      case RightStickY:
        return {ValueOn(device, RightStick).y, 0};
      case Dpad:
        return Vec2{value(DpadRight) - value(DpadLeft), value(DpadUp) - value(DpadDown)}.Shortened(1);
      default:
        break;
    }
  return {device.Values[control.Index], 0};
}

Vec2 Input::Value(Control control) const {
  Vec2 strongest;
  for (const auto& device : _devices)
    if (device.Class == control.Device)
      if (Vec2 value = ValueOn(device, control); value.SquaredLength() > strongest.SquaredLength())
        strongest = value;
  return strongest;
}

bool Input::WasPressed(Control control) const {
  return std::ranges::find(_pressed, control) != _pressed.end();
}

bool Input::WasAnythingPressed() const {
  auto begins = [](const ScreenTouch& touch) { return touch.Phase == TouchPhase::Began; };
  return !_pressed.empty() || std::ranges::any_of(_touches, begins);
}

bool Input::IsAnythingHeld() const {
  auto isHeld = [](float value) { return std::abs(value) >= 0.5f; };
  return !_fingers.empty() || std::ranges::any_of(_devices, [&](const InputDevice& device) {
    return std::ranges::any_of(device.Values, isHeld);
  });
}

// The player's own bindings.

void Input::Rebind(InputAction& action, size_t binding, std::vector<Control> allowed, Handler<> onDone) {
  _rebinding.emplace(&action, binding, std::move(allowed), std::move(onDone));
}

void Input::TakeForRebinding(Control control) {
  if (std::ranges::find(_rebinding->allowed, control) == _rebinding->allowed.end()) return;
  auto rebinding = *std::exchange(_rebinding, {});
  ForEachAction([](InputAction& action) { action._waitsForRelease = !action.IsHeld(); });
  Choose(*rebinding.action, rebinding.binding, control);
  if (!rebinding.onDone.IsDead()) Guarded(nullptr, "the end of a rebinding", [&] { rebinding.onDone(); });
}

void Input::Choose(InputAction& action, size_t binding, Control control) {
  auto& changed = action.Bindings.at(binding);
  changed.Chosen = control == changed.Path ? Control() : control;
  WriteChoices();
  RefreshActions();
}

void Input::ReadChoices() {
  std::vector<uint8_t> bytes;
  FileError error = _choicesFile.empty() ? "" : ReadWhole(_choicesFile, bytes);
  if (bytes.empty() && error.empty()) return;
  try {
    if (!error.empty()) throw std::runtime_error(error);
    auto choices = Json::parse(bytes);
    ForEachAction([&](InputAction& action) {
      auto own = choices.find(action.AssetName());
      if (own == choices.end()) return;
      for (size_t i = 0; i < action.Bindings.size() && i < own->size(); ++i)
        if (auto path = own->at(i).get<std::string>(); !path.empty())
          action.Bindings[i].Chosen = Control::Named(path);
    });
  } catch (const std::exception& error) {
    Log::Warning(fmt::format("the player's own controls can't be read: {}", error.what()));
  }
}

void Input::WriteChoices() const {
  if (_choicesFile.empty()) return;
  Json choices = Json::object();
  ForEachAction([&](const InputAction& action) {
    Json paths;
    bool hasChoice = false;
    for (const auto& binding : action.Bindings) {
      paths.push_back(binding.Chosen.Path());
      hasChoice |= static_cast<bool>(binding.Chosen);
    }
    if (hasChoice) choices[action.AssetName()] = std::move(paths);
  });
  std::string text = choices.dump(2);
  FileError error = WriteWhole(_choicesFile, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
  if (!error.empty()) Log::Error("the player's own controls could not be saved: " + error);
}

// What devices say.

InputDevice* Input::DeviceOf(Control control, int gamepad) {
  for (auto& device : _devices)
    if (device.Class == control.Device && device.Id == gamepad) return &device;
  return nullptr;
}

void Input::Connect(DeviceClass kind, size_t controls, InputDevice device) {
  device.Class = kind;
  device.Layouts.emplace_back(NameOf(kind));
  device.Values.resize(controls);
  _devices.push_back(std::move(device));
}

void Input::ConnectGamepad(InputDevice gamepad) {
  Connect(DeviceClass::Gamepad, IndexOf(GamepadControl::Count), std::move(gamepad));
}

void Input::DisconnectGamepad(int gamepad) {
  std::erase_if(_devices,
                [&](auto& device) { return device.Class == DeviceClass::Gamepad && device.Id == gamepad; });
  RefreshActions();
}

void Input::Set(Control control, Vec2 value, int gamepad) {
  auto add = [&](GamepadControl part, float value) { _news.push_back({part, gamepad, value}); };
  if (control == LeftStick || control == RightStick) {
    add(control == LeftStick ? LeftStickX : RightStickX, value.x);
    add(control == LeftStick ? LeftStickY : RightStickY, value.y);
  } else if (control == Dpad) {
    add(DpadRight, value.x > 0);
    add(DpadLeft, value.x < 0);
    add(DpadUp, value.y > 0);
    add(DpadDown, value.y < 0);
  } else {
    _news.push_back({control, gamepad, value.x});
  }
}

void Input::SetTouch(int64_t finger, TouchPhase phase, Vec2 position) {
  auto known = std::ranges::find(_fingers, finger, &Finger::number);
  if (phase == TouchPhase::Began && known == _fingers.end())
    known = _fingers.insert(known, {finger, {++_lastTouch, phase, position, position}});
  if (known == _fingers.end()) return;  // it was let go when the game lost the focus
  known->touch.Phase = phase;
  known->touch.Position = position;
  _touchNews.push_back(known->touch);
  if (phase >= TouchPhase::Ended) _fingers.erase(known);
}

void Input::SetWriting(bool isWriting) {
  if (std::exchange(_isWriting, isWriting) == isWriting) return;
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
  if (isWriting)
    SDL_StartTextInput();
  else
    SDL_StopTextInput();
}

void Input::ListenToDevices() {
  // Without a window manager no window ever gets the focus, and SDL would drop what gamepads say.
  SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
  SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a touch is no mouse as well
  _isListening = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
  if (!_isListening) Log::Warning(fmt::format("gamepads can't be used: {}", SDL_GetError()));
}

bool Input::Rumble(float strength, float seconds) {
  if (!_isListening) return true;  // nobody holds anything
  auto milliseconds = static_cast<uint32_t>(seconds * 1000);
  if (Scheme() == control_scheme::Gamepad) {
    auto force = static_cast<uint16_t>(strength * 0xffff);
    return std::ranges::count_if(_devices, [&](const InputDevice& device) {
             return device.Class == DeviceClass::Gamepad &&
                    SDL_GameControllerRumble(SDL_GameControllerFromInstanceID(device.Id), force, force,
                                             milliseconds) == 0;
           }) > 0;
  }
  if (!_phone && SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0) _phone = SDL_HapticOpen(0);
  return _phone && SDL_HapticRumbleInit(_phone) == 0 &&
         SDL_HapticRumblePlay(_phone, strength, milliseconds) == 0;
}

void Input::ReadGamepad(int id) {
  auto* gamepad = SDL_GameControllerFromInstanceID(id);
  for (int i = 0; i < SDL_CONTROLLER_BUTTON_MAX; ++i)
    Set(ButtonControl(i), {SDL_GameControllerGetButton(gamepad, SDL_GameControllerButton(i)) * 1.f, 0}, id);
  for (int i = 0; i < SDL_CONTROLLER_AXIS_MAX; ++i)
    Set(AxisControl(i), AxisValue(i, SDL_GameControllerGetAxis(gamepad, SDL_GameControllerAxis(i))), id);
}

void Input::Handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) _isAway = true;
      if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED && std::exchange(_isAway, false))
        for (const auto& device : _devices)
          if (device.Class == DeviceClass::Gamepad) ReadGamepad(device.Id);  // it may have moved meanwhile
      break;
    case SDL_TEXTINPUT:
      if (_isWriting) Write(event.text.text);
      break;
    case SDL_KEYDOWN:
      if (_isWriting) {
        for (auto [key, letter] :
             {std::pair(SDLK_BACKSPACE, "\b"), {SDLK_RETURN, "\n"}, {SDLK_ESCAPE, "\x1b"}})
          if (event.key.keysym.sym == key) Write(letter);
        break;
      }
      [[fallthrough]];
    case SDL_KEYUP:
      if (!event.key.repeat)
        Set({DeviceClass::Keyboard, event.key.keysym.scancode}, {event.key.state * 1.f, 0});
      break;
    case SDL_MOUSEMOTION:
      SetPointer(OnScreen(event.motion.x, event.motion.y, event.motion.windowID));
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      SetPointer(OnScreen(event.button.x, event.button.y, event.button.windowID));
      if (event.button.button < static_cast<int>(MouseControl::Count))
        Set({DeviceClass::Mouse, event.button.button}, {event.button.state * 1.f, 0});
      break;
    case SDL_MOUSEWHEEL:
      _wheelNews += {event.wheel.preciseX, event.wheel.preciseY};
      break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      auto phase = event.type == SDL_FINGERDOWN ? TouchPhase::Began
                   : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                                : TouchPhase::Moved;
      SetTouch(event.tfinger.fingerId, phase, OnScreen(event.tfinger.x, event.tfinger.y));
      break;
    }
    case SDL_CONTROLLERDEVICEADDED:
      if (auto* gamepad = SDL_GameControllerOpen(event.cdevice.which)) ConnectGamepad(Describe(gamepad));
      break;
    case SDL_CONTROLLERDEVICEREMOVED:
      SDL_GameControllerClose(SDL_GameControllerFromInstanceID(event.cdevice.which));
      DisconnectGamepad(event.cdevice.which);
      break;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      if (!_isAway)
        Set(ButtonControl(event.cbutton.button), {event.cbutton.state * 1.f, 0}, event.cbutton.which);
      break;
    case SDL_CONTROLLERAXISMOTION:
      if (!_isAway)
        Set(AxisControl(event.caxis.axis), AxisValue(event.caxis.axis, event.caxis.value), event.caxis.which);
      break;
  }
}

}  // namespace engine
