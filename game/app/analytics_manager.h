#pragma once

#include <string>

#include "game/core/engine_types.h"

namespace game {

class AInventoryItemConfig;
class GearCapsuleConfig;
class InventoryItemGearController;
class MerchantEntity;
enum class GameMetricType;
enum class RoomType;

// Tells the makers of the game how it is played.
class AnalyticsManager {
 public:
  virtual ~AnalyticsManager() = default;

  virtual Routine InitializeAnalyticsAsync() = 0;
  virtual void InitializeAttribution() = 0;

  virtual void OnItemAcquired(const AInventoryItemConfig& item, int amount, const std::string& origin) = 0;
  virtual void OnItemUsed(const AInventoryItemConfig& item, int amount, const std::string& origin) = 0;
  virtual void OnCapsuleOpened(const GearCapsuleConfig& capsule, const InventoryItemGearController& gear) = 0;
  virtual void OnUpgradePurchased(const std::string& vendor, int step, const std::string& upgradeId,
                                  const std::string& currencyAnalyticsName, int cost) = 0;

  virtual void OnChatServerJoinButtonClicked() = 0;

  // Of missions. Steps count from 0.
  virtual void OnDailyMissionComplete(GameMetricType metricType) = 0;
  virtual void OnBeginnerJourneyStepCompleted(int step) = 0;
  virtual void OnBeginnerJourneyCompleted() = 0;

  // Of runs. What they tell is read from the run itself.
  virtual void OnRunStarted() = 0;
  virtual void OnRunEnded() = 0;  // and counted
  virtual void OnRunReset() = 0;  // the player gave it up
  virtual void OnTutorialRunEnded() = 0;
  virtual void OnFightRoomStartEvent(RoomType type) = 0;
  virtual void OnFightRoomFinishedEvent(bool isSuccess, const std::string& roomModel) = 0;
  virtual void AreaDamageReceivedRecap() = 0;
  virtual void SendMerchantRecapEvent(const MerchantEntity& merchant) = 0;  // what was bought there

  virtual void OnCutsceneStarted(const std::string& cutscene) = 0;
  virtual void OnCutsceneWatched(const std::string& cutscene) = 0;  // to its end
};

}  // namespace game
