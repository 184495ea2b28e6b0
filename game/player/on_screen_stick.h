#pragma once

#include "game/core/engine_types.h"

namespace game {

// A stick under the player's thumb.
class OnScreenStick {
 public:
  virtual ~OnScreenStick() = default;

  virtual Vec2 Direction() const = 0;  // zero inside its dead zone
  virtual void CancelUsage(bool releasesTouch) = 0;

  // One that aims is moved by the button it belongs to. Positions are pixels of the screen.
  virtual void BeginAim(Vec2 screenPosition) = 0;
  virtual void UpdateAim(Vec2 screenPosition) = 0;
  virtual void EndAim() = 0;
};

}  // namespace game
