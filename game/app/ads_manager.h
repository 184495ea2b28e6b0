#pragma once

#include <functional>
#include <string>

namespace game {

// Shows advertisements for a reward.
class AdsManager {
 public:
  virtual ~AdsManager() = default;
  virtual void InitializeAdsSdk(std::function<void()> onInitialized) = 0;
  virtual bool CanGetAd() const = 0;  // one is ready to be shown

  // Calls one of the two in the end, maybe at once: whoever asked can give his buttons back.
  virtual void ShowRewardedAd(const std::string& placement, std::function<void()> onRewarded,
                              std::function<void()> onEndedWithoutReward) = 0;
};

}  // namespace game
