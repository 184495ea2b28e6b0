#pragma once

namespace game {

// Pictures that players have drawn, some for each week.
class FanartsManager {
 public:
  virtual ~FanartsManager() = default;
  virtual bool HasNewFanarts() = 0;  // since they were last looked at
  virtual void RefreshFanarts() = 0;
  virtual void OnFanartsDisplayed() = 0;
};

}  // namespace game
