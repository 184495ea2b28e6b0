#pragma once

namespace game {

// Shows advertisements for a reward.
class AdsManager {
 public:
  virtual ~AdsManager() = default;
  virtual bool CanGetAd() const = 0;  // one is ready to be shown
};

}  // namespace game
