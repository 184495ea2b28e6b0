#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/event.h"
#include "engine/input/control.h"
#include "engine/vec.h"

namespace engine {

class InputAction;

enum class InputPhase { Started = 2, Performed = 3, Canceled = 4 };
struct InputContext {
  InputAction& Action;
  InputPhase Phase;
};

// What triggers an action: one control, or four that make a direction.
struct InputBinding {
  AUTHORED(None, Path, Up, Down, Left, Right)

  Control Path, Up, Down, Left, Right;
  Control Chosen;  // by the player, in place of the path

  Control EffectivePath() const { return Chosen ? Chosen : Path; }
  const std::string& Group() const;  // the control scheme that it belongs to
};

enum class InputKind { Button, Axis, Vector };

// Something that the player can do, whatever the device. Started comes when it leaves rest, then Performed,
// again for each new value, and Canceled when it is back at rest.
class InputAction : public Asset {
 public:
  AUTHORED(Asset, Kind, GoesOn, Bindings)

  InputKind Kind = InputKind::Button;
  bool GoesOn = false;  // a button held since before the action was switched off counts again afterwards
  std::vector<InputBinding> Bindings;
  SafeAction<const InputContext&> Changed;

  Vec2 Vector() const { return _value; }
  float Axis() const { return _value.x; }
  bool IsHeld() const { return _value != Vec2(); }

 private:
  friend class Input;
  friend class InputActionMap;
  Vec2 _value;
  bool _isEnabled = false;
  bool _isDown = false;           // heard or not
  bool _waitsForRelease = false;  // a button that went down when the action couldn't hear it

  void SetEnabled(bool isEnabled);
  void Refresh();
  void Tell(InputPhase phase);
  Vec2 ReadBindings() const;
};

// Actions that are switched on and off together.
class InputActionMap : public Asset {
 public:
  AUTHORED(Asset, Actions)

  std::vector<Ref<InputAction>> Actions;

  bool IsEnabled() const { return _isEnabled; }
  void SetEnabled(bool isEnabled);

 private:
  bool _isEnabled = false;
};

// The asset "InputActions": all maps of the game. They are on from the start.
class InputActionMaps : public Asset {
 public:
  AUTHORED(Asset, Maps)

  std::vector<Ref<InputActionMap>> Maps;
};

}  // namespace engine
