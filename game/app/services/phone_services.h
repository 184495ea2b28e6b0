#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/date_time.h"
#include "engine/event.h"

// What a phone and its store do for the games on it.

namespace game {

enum class GameServicesStatus { Success, InternalError, Canceled, Timeout, NotAuthenticated, BadInput };

struct PlatformSavedGame {
  std::string Name;
  engine::Duration PlayedTime;
};

class IPlatformGameServices {
 public:
  using Bytes = std::vector<uint8_t>;
  using SavedGamePtr = std::shared_ptr<PlatformSavedGame>;  // null when the status tells why
  using Status = GameServicesStatus;

  virtual ~IPlatformGameServices() = default;
  virtual void EnableDebugLog() = 0;
  virtual void Activate() = 0;
  virtual void SignIn(std::function<void(Status)> onOver) = 0;
  virtual bool IsSignedIn() const = 0;

  virtual void OpenSavedGame(const std::string& name, bool fromNetworkOnly, bool keepsOriginalOnConflict,
                             std::function<void(Status, SavedGamePtr)> onOpened) = 0;
  virtual void ReadSavedGame(const SavedGamePtr& game, std::function<void(Status, Bytes)> onRead) = 0;
  virtual void CommitSavedGame(const SavedGamePtr& game, const std::string& description,
                               engine::Duration playedTime, Bytes data,
                               std::function<void(Status)> onCommitted) = 0;
};

struct StoreUpdateInfo {
  std::string Error;  // empty when the store has answered
  bool IsAvailable = false;
};

class IStoreUpdates {
 public:
  using Done = std::function<void(const std::string& error)>;

  virtual ~IStoreUpdates() = default;
  virtual void RequestUpdateInfo(std::function<void(const StoreUpdateInfo&)> onAnswered) = 0;
  // Nothing can be played until it is over.
  virtual void StartImmediateUpdate(const StoreUpdateInfo& info, bool mayDeleteAssetPacks, Done onOver) = 0;
};

class IStoreReviews {
 public:
  using Done = std::function<void(const std::string& error)>;

  virtual ~IStoreReviews() = default;
  virtual void RequestReview(
      std::function<void(const std::string& error, const std::string& info)> onReady) = 0;
  virtual void LaunchReview(const std::string& info, Done onOver) = 0;
};

struct LocalNotification {
  int Id = 0;
  std::string Title, Text, SmallIcon;
  engine::DateTime FireTime;
  std::string Channel;
};

// Reminders that the phone shows while the game isn't running.
class INotificationCentre {
 public:
  enum class ChannelImportance { None = 0, Low = 2, Default = 3, High = 4 };

  virtual ~INotificationCentre() = default;
  virtual void RegisterGroup(const std::string& id, const std::string& name) = 0;
  virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description,
                               const std::string& group, ChannelImportance importance) = 0;
  virtual void Initialize() = 0;
  virtual void Initialize(const std::string& channelId, const std::string& name,
                          const std::string& description) = 0;
  virtual void RequestPermission() = 0;                          // of the player, once
  virtual void Send(const LocalNotification& notification) = 0;  // in place of one with the same id
  virtual void Cancel(int id) = 0;                               // whether it was shown or not
  virtual void CancelAll() = 0;
  virtual std::optional<int> LastOpenedId() const = 0;  // through which the player came back
};

class ILinks {
 public:
  virtual ~ILinks() = default;
  virtual std::string LaunchLink() const = 0;         // empty when the player began the game himself
  virtual void Open(const std::string& address) = 0;  // in the browser. What isn't of the web is refused

  static bool IsOfTheWeb(const std::string& address) {
    return address.starts_with("https://") || address.starts_with("http://");
  }

  engine::SafeAction<const std::string&> Opened;  // the game, while it runs, by a link
};

}  // namespace game
