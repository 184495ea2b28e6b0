#pragma once

#include "game/app/settings.h"

namespace game {

// The stick and buttons on the screen.
class PlayerBasicInputsUiHandler {
 public:
  virtual ~PlayerBasicInputsUiHandler() = default;
  virtual void SetCurrentStickStyle(StickStyle style) = 0;
};

}  // namespace game
