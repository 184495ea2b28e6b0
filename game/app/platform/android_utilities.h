#pragma once

#include <memory>

#include "engine/object.h"
#include "game/app/cloud/remote_writes.h"
#include "game/app/platform/platform_settings.h"
#include "game/app/platform/platform_utilities.h"

namespace game {

// Phones with game services that keep saves too, and a store that updates and reviews games while they run.
class AndroidUtilities : public engine::Object, public IPlatformUtilities {
 public:
  AndroidUtilities();

  std::string AttributionAppToken() const override { return _settings.AttributionAppToken(); }
  std::string AdUnitID() const override { return _settings.AdUnitID(); }

  bool IsAuthenticated() const override;
  Routine Authenticate() override;
  Routine CheckForUpdates() override;

  bool HasCloudSavesEnabled() const override;
  // The player's account in the cloud comes first.
  void GetRemoteSaveFile(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) override;
  void WriteRemoteSaveFile(const std::string& name, Bytes data, engine::Duration playTime) override;

  Routine RequestReviewHandler() override;
  std::string GetAttributionEventByType(AttributionEvents eventName) const override {
    return _settings.TokenOf(eventName);
  }

  void InitializeNotificationCenter() override;
  Routine QueryLastRespondedNotification(std::function<void(std::optional<int>)> onAnswered) override;
  void ScheduleNotification(int id, const std::string& title, const std::string& description,
                            engine::DateTime fireTime) override;
  void CancelScheduledNotification(int id) override;
  void CancelReceivedNotification(int id) override { CancelScheduledNotification(id); }
  void CancelAllNotifications() override;

 private:
  PlatformSettings _settings{"ANDROID"};
  std::shared_ptr<RemoteWrites> _writes;
};

}  // namespace game
