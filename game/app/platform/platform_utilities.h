#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/date_time.h"
#include "game/core/engine_types.h"
#include "game/save/remote_saves.h"

namespace game {

enum class AttributionEvents;

// Where the kinds of phones differ.
class IPlatformUtilities {
 public:
  virtual ~IPlatformUtilities() = default;

  virtual std::string AttributionAppToken() const = 0;
  virtual std::string AdUnitID() const = 0;

  virtual bool IsAuthenticated() const = 0;  // to the phone's own game services
  virtual Routine Authenticate() = 0;
  virtual Routine CheckForUpdates() = 0;  // over when the player may go on

  virtual bool HasCloudSavesEnabled() const = 0;
  virtual void GetRemoteSaveFile(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) = 0;
  virtual void WriteRemoteSaveFile(const std::string& name, Bytes data, engine::Duration playTime) = 0;

  virtual Routine RequestReviewHandler() = 0;
  virtual std::string GetAttributionEventByType(AttributionEvents eventName) const = 0;  // or nothing

  virtual void InitializeNotificationCenter() = 0;
  virtual Routine QueryLastRespondedNotification(std::function<void(std::optional<int>)> onAnswered) = 0;
  virtual void ScheduleNotification(int id, const std::string& title, const std::string& description,
                                    engine::DateTime fireTime) = 0;
  virtual void CancelScheduledNotification(int id) = 0;
  virtual void CancelReceivedNotification(int id) = 0;
  virtual void CancelAllNotifications() = 0;
};

}  // namespace game
