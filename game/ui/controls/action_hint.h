#pragma once

#include "engine/input/input_action.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// A shortcut of a screen and, on a gamepad, what tells of it.
struct ActionHint {
  AUTHORED(engine::None, Action, HintParent, Hint)
  Ref<engine::InputAction> Action;      // may be missing
  Ref<engine::SceneObject> HintParent;  // so may these
  Ref<engine::Image> Hint;

  void Update(const std::string& currentControlScheme) const;
};

}  // namespace game
