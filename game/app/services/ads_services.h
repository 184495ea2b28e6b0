#pragma once

#include <string>

#include "engine/event.h"

// Who shows advertisements, and asks players whether he may learn about them.

namespace game {

struct AdRevenue {
  std::string Network, Placement, UnitId, Format;
  double Amount = 0;
};

// Ads that somebody watches to the end for a reward.
class IRewardedAds {
 public:
  virtual ~IRewardedAds() = default;
  virtual void Initialize() = 0;
  virtual void LoadRewarded(const std::string& unitId) = 0;
  virtual bool IsRewardedReady(const std::string& unitId) const = 0;
  virtual void ShowRewarded(const std::string& unitId, const std::string& placement) = 0;

  engine::SafeAction<> Initialized, Loaded, LoadFailed, Displayed, Clicked, Hidden, DisplayFailed,
      RewardReceived;
  engine::SafeAction<const AdRevenue&> RevenuePaid;
};

enum class ConsentGeography { Unknown = 0, DataProtectionRegion = 1, Elsewhere = 2 };

class IAdsConsent {
 public:
  virtual ~IAdsConsent() = default;
  virtual bool HasUserConsent() const = 0;
  virtual game::ConsentGeography ConsentGeography() const = 0;
  virtual void SetUserConsent(bool consent) = 0;
};

}  // namespace game
