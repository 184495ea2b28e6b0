#pragma once

namespace game {

// The layers that lie over every scene.
class GlobalUiManager {
 public:
  virtual ~GlobalUiManager() = default;

  // Fades to black in real time, and back in game time, unless it is to happen at once.
  virtual void ToggleBlackOverlay(bool toggle, bool instant) = 0;
};

}  // namespace game
