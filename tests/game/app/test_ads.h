#pragma once

#include <functional>
#include <string>

#include "game/app/ads_manager.h"
#include "game/core/managers.h"

namespace game {

// An advertisement that ends as the test wants.
struct TestAds : AdsManager {
  TestAds() { Managers::Ads = this; }
  ~TestAds() override { Managers::Ads = nullptr; }

  int Shown = 0;
  std::function<void()> Reward, End;

  bool CanGetAd() const override { return true; }
  void ShowRewardedAd(const std::string&, std::function<void()> onRewarded,
                      std::function<void()> onEndedWithoutReward) override {
    ++Shown;
    Reward = std::move(onRewarded);
    End = std::move(onEndedWithoutReward);
  }
};

}  // namespace game
