#pragma once

#include <string>

#include "engine/component.h"
#include "game/app/services/analytics_services.h"
#include "game/core/engine_types.h"

namespace game {

class AInventoryItemConfig;
class GearCapsuleConfig;
class InventoryItemGearController;
class MerchantEntity;
struct AdRevenue;
enum class AttributionEvents;
enum class GameMetricType;
enum class PushNotificationType;
enum class PushReminderPeriod;
enum class RoomType;

// Tells the makers of the game how it is played, and lets them change numbers of a published build. Nothing
// leaves the device before the player was asked, nor from builds that aren't published.
class AnalyticsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _disableAnalytics)

  Routine InitializeAnalyticsAsync();  // may take for ever
  bool AnalyticsInitializationIsOver() const { return _isInitializationOver; }
  void InitializeAttribution();
  void InitializeMessaging();

  int GetFountainsWithAdsAmount() const;
  virtual void RequestReviewFlow(bool bypassTimeLimit);  // not more often than every 15 days
  void DeleteUserData();

  using Parameters = IAnalytics::Parameters;
  void LogAnalyticsEvent(const std::string& name, const Parameters& parameters = {});
  void LogAttributionEvent(AttributionEvents type);

  virtual void OnItemAcquired(const AInventoryItemConfig& item, int amount, const std::string& origin);
  virtual void OnItemUsed(const AInventoryItemConfig& item, int amount, const std::string& origin);
  virtual void OnCapsuleOpened(const GearCapsuleConfig& capsule, const InventoryItemGearController& gear);
  virtual void OnUpgradePurchased(const std::string& vendor, int step, const std::string& upgradeId,
                                  const std::string& currencyAnalyticsName, int cost);
  // With real money.
  virtual void OnPurchaseSuccess(double price, const std::string& currency, const std::string& transactionId,
                                 const std::string& storeProductId);
  virtual void OnRewardedAdCompletelyWatched(const AdRevenue& revenue);
  virtual void OnRewardedAdShowFailedRewardGranted();

  virtual void OnChatServerJoinButtonClicked();
  virtual void HasOpenedAppFromNotification(PushNotificationType type, PushReminderPeriod period);

  // Of missions. Steps count from 0.
  virtual void OnDailyMissionComplete(GameMetricType metricType);
  virtual void OnBeginnerJourneyStepCompleted(int step);
  virtual void OnBeginnerJourneyCompleted();

  // Of runs. What they tell is read from the run itself.
  virtual void OnRunStarted();
  virtual void OnRunEnded();  // and counted
  virtual void OnRunReset();  // the player gave it up
  virtual void OnTutorialRunStarted();
  virtual void OnTutorialRunEnded();
  virtual void OnFightRoomStartEvent(RoomType type);
  virtual void OnFightRoomFinishedEvent(bool isSuccess, const std::string& roomModel);
  virtual void AreaDamageReceivedRecap();
  virtual void SendMerchantRecapEvent(const MerchantEntity& merchant);  // what was bought there
  virtual void OnReviveUsedEvent(const std::string& currency, int cost);

  virtual void OnCutsceneStarted(const std::string& cutscene);
  virtual void OnCutsceneWatched(const std::string& cutscene);  // to its end

  void OnCreated() override;

 private:
  bool _disableAnalytics = false;
  bool _dependenciesAreResolved = false, _isInitializationOver = false, _hasStartedAttribution = false;

  static bool MayTell();                               // anybody outside anything
  static std::string TokenOf(AttributionEvents type);  // empty when it isn't to be sent
  Routine InitializeRemoteConfig();
  void OnMessageReceived(const std::string& sender);
};

}  // namespace game
