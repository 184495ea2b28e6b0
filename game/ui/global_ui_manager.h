#pragma once

#include <functional>
#include <string>

#include "engine/object.h"

namespace game {

class GlobalDialogSettings;

// The layers that lie over every scene.
class GlobalUiManager {
 public:
  virtual ~GlobalUiManager() = default;

  // Fades to black in real time, and back in game time, unless it is to happen at once.
  virtual void ToggleBlackOverlay(bool toggle, bool instant) = 0;
  virtual void OpenSimplePopup(const std::string& message, std::function<void()> onOkay = {}) = 0;

  engine::Ref<GlobalDialogSettings> DialogSettings;
};

}  // namespace game
