#pragma once

#include <functional>

namespace game {

// The place between two runs.
class HubManager {
 public:
  virtual ~HubManager() = default;
  virtual void PlayEnterPortalCutscene(std::function<void()> onPortalEntered) = 0;
};

}  // namespace game
