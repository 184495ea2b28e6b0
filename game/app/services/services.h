#pragma once

#include <memory>

#include "engine/single.h"

namespace game {

class IAdsConsent;
class IAnalytics;
class IAttribution;
class ICloudAccount;
class ICloudMessaging;
class ICloudSession;
class ICloudStorage;
class ILinks;
class INotificationCentre;
class IPlatformGameServices;
class IRemoteConfiguration;
class IRewardedAds;
class IStore;
class IStoreReviews;
class IStoreUpdates;

// Everybody outside of the game whom it asks for something. Answers and events come on the main thread, in a
// later frame than the call, or never. On a desktop something stands in for each: see StandIn.
struct Services : engine::Single<Services> {
  Services();
  ~Services();

  std::shared_ptr<IRewardedAds> Ads;
  std::shared_ptr<IAdsConsent> AdsConsent;
  std::shared_ptr<IAttribution> Attribution;
  std::shared_ptr<IAnalytics> Analytics;
  std::shared_ptr<IRemoteConfiguration> RemoteConfiguration;
  std::shared_ptr<ICloudMessaging> Messaging;
  std::shared_ptr<IPlatformGameServices> GameServices;
  std::shared_ptr<IStoreUpdates> Updates;
  std::shared_ptr<IStoreReviews> Reviews;
  std::shared_ptr<IStore> Store;
  std::shared_ptr<INotificationCentre> Notifications;
  std::shared_ptr<ILinks> Links;

  // All null where no cloud is configured.
  std::shared_ptr<ICloudAccount> CloudAccount;
  std::shared_ptr<ICloudSession> CloudSession;
  std::shared_ptr<ICloudStorage> CloudStorage;
};

}  // namespace game
