#pragma once

#include <string>

#include "engine/component.h"
#include "engine/ui/events.h"
#include "engine/ui/selectable.h"

// Where keys and gamepads are on the screen.

namespace game {

bool ShowsFocus();                                 // not to fingers, which find everything by themselves
bool HasFocus(const engine::SceneObject& object);  // itself, or what is below it
engine::Selectable* FocusedControl();              // null without any

// Selects the button with that id, if it can be pressed and somebody sees where he is.
void GoOnWithButton(const std::string& buttonId);

// Who presses this element is led to the button that acts on it, without passing others that would be chosen
// on the way.
class GoesOnWithButton : public engine::Component, public engine::SubmitListener {
 public:
  AUTHORED(engine::Component, _buttonId)
  void OnSubmit() override { GoOnWithButton(_buttonId); }

 private:
  std::string _buttonId;
};

}  // namespace game
