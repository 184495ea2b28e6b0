#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/event.h"
#include "engine/input/input_action.h"
#include "engine/single.h"
#include "engine/vec.h"

union SDL_Event;
struct _SDL_Haptic;

namespace engine {

struct InputDevice {
  DeviceClass Class{};
  int Id = 0;                        // tells gamepads apart
  std::string Product, Maker;        // empty when the device doesn't say
  std::vector<std::string> Layouts;  // from its own to the most general

  bool IsBasedOn(std::string_view layout) const;

  std::vector<float> Values;  // of its controls, by their index
};

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
struct ScreenTouch {
  int Id;  // never used again
  TouchPhase Phase;
  Vec2 Position, Start;  // in pixels, from the lower left corner of the screen
};

namespace control_scheme {
inline const std::string KeyboardAndMouse = "Keyboard&Mouse", Gamepad = "Gamepad", Touch = "Touch";
}

// What the player's hands do. Devices tell it at any time; actions, touches and polls change once a frame,
// before the game's hooks. When the game loses the focus, everything that is held is let go.
class Input : public Object, public Single<Input> {
 public:
  explicit Input(std::filesystem::path choicesFile = {});  // keeps the player's own bindings
  ~Input() override;

  const std::string& Scheme() const { return *_scheme; }  // of the device that was used last
  SafeAction<const std::string&> SchemeChanged;

  Vec2 Value(Control control) const;  // a button's is 0 or 1, in x
  bool IsHeld(Control control) const { return Value(control).SquaredLength() >= 0.25f; }
  bool WasPressed(Control control) const;  // in this frame, even if it is up again
  bool WasAnythingPressed() const;         // in this frame, also by a finger
  bool IsAnythingHeld() const;
  Vec2 Pointer() const { return _pointer; }
  Vec2 Wheel() const { return _wheel; }                              // turned in this frame
  std::span<const ScreenTouch> Touches() const { return _touches; }  // what ended is listed once more
  // While the player writes, keys make letters and nothing else. What was written in this frame has '\b' for
  // a letter taken back, and '\n' or '\x1b' for the end.
  void SetWriting(bool isWriting);
  const std::string& Written() const { return _written; }

  std::span<const InputDevice> Devices() const { return _devices; }

  template <class Call>
  void ForEachAction(const Call& call) const {
    if (!_maps) return;
    for (auto& map : _maps->Maps)
      for (auto& action : map->Actions) call(*action);
  }

  // Shakes what the player holds: the gamepad, or the phone itself. False when it can't.
  bool Rumble(float strength, float seconds);

  // The next press of an allowed control becomes the action's binding and triggers nothing. Then the handler
  // is called.
  void Rebind(InputAction& action, size_t binding, std::vector<Control> allowed, Handler<> onDone);
  void CancelRebinding() { _rebinding.reset(); }
  void Choose(InputAction& action, size_t binding, Control control);  // none: the authored one again

  // What devices say. Tests and the driver speak in their place.
  void ListenToDevices();
  void Handle(const SDL_Event& event);
  void ConnectGamepad(InputDevice gamepad);
  void DisconnectGamepad(int gamepad);
  void Set(Control control, Vec2 value, int gamepad = 0);
  void SetTouch(int64_t finger, TouchPhase phase, Vec2 position);
  void SetPointer(Vec2 position) { _pointer = position; }
  void Write(std::string_view text) { _writtenNews += text; }
  void ReleaseAll();

 private:
  friend class InputAction;
  struct News {
    Control control;
    int gamepad;
    float value;
  };
  struct Finger {
    int64_t number;
    ScreenTouch touch;
  };
  struct Rebinding {
    Ref<InputAction> action;
    size_t binding;
    std::vector<Control> allowed;
    Handler<> onDone;
  };

  std::filesystem::path _choicesFile;
  Ref<InputActionMaps> _maps;
  const std::string* _scheme = &control_scheme::KeyboardAndMouse;
  std::vector<InputDevice> _devices;
  std::vector<News> _news, _newsOfThisFrame;
  std::vector<Control> _pressed;
  std::vector<Finger> _fingers;
  std::vector<ScreenTouch> _touches, _touchNews;
  int _lastTouch = 0;
  Vec2 _pointer, _wheel, _wheelNews;
  std::optional<Rebinding> _rebinding;
  bool _isListening = false;
  _SDL_Haptic* _phone = nullptr;  // opened when it is to shake first
  std::string _written, _writtenNews;
  bool _isWriting = false;
  bool _isAway = false;  // another program has the focus

  void Step();
  void StepTouches();
  bool Take(const ScreenTouch& news);
  void Take(const News& news);
  void TakeForRebinding(Control control);
  void UseScheme(const std::string& scheme);
  void RefreshActions();
  static Vec2 ValueOn(const InputDevice& device, Control control);
  void Connect(DeviceClass kind, size_t controls, InputDevice device = {});
  InputDevice* DeviceOf(Control control, int gamepad);
  void ReadGamepad(int id);
  void ReadChoices();
  void WriteChoices() const;
};

}  // namespace engine
