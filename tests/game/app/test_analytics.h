#pragma once

#include <fmt/format.h>

#include "game/app/analytics_manager.h"
#include "game/core/managers.h"
#include "game/progression/inventory_item_config.h"

namespace game {

// Writes down what it is told, as long as it exists.
struct TestAnalytics : AnalyticsManager {
  TestAnalytics() { Managers::Analytics = this; }
  ~TestAnalytics() override { Managers::Analytics = _before; }
  std::string heard;

  void OnItemAcquired(const AInventoryItemConfig& item, int amount, const std::string& origin) override {
    heard += fmt::format("{}+{} {} ", item.Id(), amount, origin);
  }
  void OnItemUsed(const AInventoryItemConfig& item, int amount, const std::string& origin) override {
    heard += fmt::format("{}-{} {} ", item.Id(), amount, origin);
  }
  void OnCapsuleOpened(const GearCapsuleConfig&, const InventoryItemGearController&) override {}
  void OnUpgradePurchased(const std::string&, int, const std::string&, const std::string&, int) override {}
  void OnChatServerJoinButtonClicked() override { heard += "chat "; }
  void OnDailyMissionComplete(GameMetricType) override { heard += "task "; }
  void OnBeginnerJourneyStepCompleted(int step) override { heard += fmt::format("step {} ", step); }
  void OnBeginnerJourneyCompleted() override { heard += "apprenticed "; }
  void OnRunStarted() override { heard += "started "; }
  void OnRunEnded() override { heard += "ended "; }
  void OnRunReset() override { heard += "reset "; }
  void OnTutorialRunEnded() override { heard += "learnt "; }
  void OnFightRoomFinishedEvent(bool isSuccess, const std::string& roomModel) override {
    heard += (isSuccess ? "won:" : "lost:") + roomModel + " ";
  }
  void OnFightRoomStartEvent(RoomType) override {}
  void AreaDamageReceivedRecap() override { heard += "recap "; }
  void SendMerchantRecapEvent(const MerchantEntity&) override {}
  void RequestReviewFlow(bool) override { heard += "review "; }
  void OnCutsceneStarted(const std::string& cutscene) override { heard += "saw:" + cutscene + " "; }
  void OnCutsceneWatched(const std::string&) override { heard += "over "; }

 private:
  Ref<AnalyticsManager> _before = Managers::Analytics;
};

}  // namespace game
