#pragma once

#include "game/core/engine_types.h"

namespace game {

class GlobalUiManager;

// What the player can do to the interface, the strictest last.
enum class UiInputsState {
  Base = 0,      // everything
  Tutorial = 1,  // a dialog waits for one button
  NoInputs = 2   // nothing: cutscenes, death, a dialog that goes on at any tap
};

// One wish that the interface hears less for a while. The strictest one held counts, and whoever goes gives
// back what he held: nobody has to know who else wants it.
class InputsHold {
 public:
  InputsHold() = default;
  explicit InputsHold(UiInputsState state) { Set(state); }
  InputsHold(const InputsHold&) = delete;
  InputsHold& operator=(const InputsHold&) = delete;
  ~InputsHold() { Release(); }

  void Set(UiInputsState state);  // Base wants nothing
  void Release() { Set(UiInputsState::Base); }
  // For what goes on by itself, in game time. A menu that was opened in the very same frame would hold it for
  // good, since nobody could close it: that is left first.
  void TakeOver();

 private:
  Ref<GlobalUiManager> _ui;  // where it is held
  UiInputsState _state = UiInputsState::Base;
};

}  // namespace game
