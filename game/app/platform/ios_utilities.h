#pragma once

#include "engine/object.h"
#include "game/app/platform/platform_settings.h"
#include "game/app/platform/platform_utilities.h"

namespace game {

// Phones without game services, reviews and notifications for the game. Updates are in the store's own app.
class IosUtilities : public engine::Object, public IPlatformUtilities {
 public:
  std::string AttributionAppToken() const override { return _settings.AttributionAppToken(); }
  std::string AdUnitID() const override { return _settings.AdUnitID(); }

  bool IsAuthenticated() const override { return false; }
  Routine Authenticate() override;
  Routine CheckForUpdates() override;

  bool HasCloudSavesEnabled() const override;
  void GetRemoteSaveFile(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) override;
  void WriteRemoteSaveFile(const std::string& name, Bytes data, engine::Duration playTime) override;

  Routine RequestReviewHandler() override { co_return; }
  std::string GetAttributionEventByType(AttributionEvents eventName) const override {
    return _settings.TokenOf(eventName);
  }

  void InitializeNotificationCenter() override {}
  Routine QueryLastRespondedNotification(std::function<void(std::optional<int>)>) override { co_return; }
  void ScheduleNotification(int, const std::string&, const std::string&, engine::DateTime) override {}
  void CancelScheduledNotification(int) override {}
  void CancelReceivedNotification(int) override {}
  void CancelAllNotifications() override {}

 private:
  PlatformSettings _settings{"IOS"};
};

}  // namespace game
