#pragma once

#include "game/core/engine_types.h"

namespace game {

class GlobalUiManager;
class PlayerInputsManager;

// What the player can do to the interface, the strictest last.
enum class UiInputsState {
  Base = 0,      // everything
  Tutorial = 1,  // a dialog waits for one button
  NoInputs = 2   // nothing: cutscenes, death, a dialog that goes on at any tap
};

// What the player can have his character do.
struct CharacterActions {
  bool Move = false;
  bool MainAction = false;  // and the skill of two schools
  bool CharacterSkill = false;
  bool Interact = false;
  bool operator==(const CharacterActions&) const = default;
};
inline constexpr CharacterActions NoActions, AllActions{true, true, true, true};

// One wish that the player can do less for a while, in menus or with his character. Only what everybody
// permits is possible, and whoever goes gives back what he held: nobody has to know who else wants it.
class InputsHold {
 public:
  InputsHold() = default;
  explicit InputsHold(UiInputsState state, CharacterActions permitted = AllActions) { Set(state, permitted); }
  InputsHold(const InputsHold&) = delete;
  InputsHold& operator=(const InputsHold&) = delete;
  ~InputsHold() { Release(); }

  void Set(UiInputsState state, CharacterActions permitted = AllActions);
  void Release() { Set(UiInputsState::Base); }
  // Everything, for what goes on by itself, in game time. A menu that was opened in the very same frame would
  // hold it for good, since nobody could close it: that is left first.
  void TakeOver();

 private:
  Ref<GlobalUiManager> _ui;  // where it is held
  UiInputsState _state = UiInputsState::Base;
  Ref<PlayerInputsManager> _character;
  CharacterActions _permitted = AllActions;
};

}  // namespace game
