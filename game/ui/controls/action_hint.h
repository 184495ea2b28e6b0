#pragma once

#include "engine/input/input_action.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// A shortcut of a screen and what tells of it: a picture on a gamepad, the key's letter on a keyboard.
struct ActionHint {
  AUTHORED(engine::None, Action, HintParent, Hint, KeyHint)
  Ref<engine::InputAction> Action;      // may be missing
  Ref<engine::SceneObject> HintParent;  // so may these
  Ref<engine::Image> Hint;
  Ref<engine::SceneObject> KeyHint;

  void Update(const std::string& currentControlScheme) const;
};

}  // namespace game
