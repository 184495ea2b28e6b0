#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/event.h"

// Where a player's progress lies when he has more than one device.

namespace game {

// The player's account, which he signs in to outside of the game.
class ICloudAccount {
 public:
  virtual ~ICloudAccount() = default;
  // Of all that the cloud offers. Comes before anything else.
  virtual void Initialize(const std::string& environmentName,
                          std::function<void(bool hasSucceeded)> onOver) = 0;
  virtual void StartAccountSignIn(bool signUp) = 0;
  virtual std::string AccountToken() const = 0;  // a secret

  engine::SafeAction<> AccountSignedIn;
  engine::SafeAction<const std::string&> AccountSignInFailed;
};

struct PlayerNotification {
  std::string Message;
  std::string CreatedAt;  // a decimal number
};

struct SignInError {
  std::string Text;
  std::vector<PlayerNotification> Notifications;  // why the player may not come in
};

// The game's own session with the cloud. It is kept, and can be resumed at the next start.
class ICloudSession {
 public:
  virtual ~ICloudSession() = default;
  virtual bool IsSignedIn() const = 0;
  virtual bool IsAuthorized() const = 0;
  virtual bool IsExpired() const = 0;
  virtual bool HasCachedToken() const = 0;
  virtual void ResumeCachedSession() = 0;
  virtual void SignInWithAccountToken(const std::string& token) = 0;
  virtual std::string PlayerId() const = 0;

  virtual std::optional<std::string> LastNotificationDate() const = 0;  // a decimal number
  virtual void FetchNotifications(std::function<void(std::vector<PlayerNotification>)> onFetched) = 0;

  engine::SafeAction<> SignedIn;
  engine::SafeAction<const SignInError&> SignInFailed;
};

struct CloudError {
  enum class ErrorKind { None, Validation, RateLimit, Other };
  enum class ErrorReason { Unknown, NotFound };
  ErrorKind Kind = ErrorKind::None;
  ErrorReason Reason = ErrorReason::Unknown;
  std::string Text;

  explicit operator bool() const { return Kind != ErrorKind::None; }
  bool IsNotFound() const { return Kind == ErrorKind::Other && Reason == ErrorReason::NotFound; }
};

// Files and numbers of the player who is signed in.
class ICloudStorage {
 public:
  using Bytes = std::vector<uint8_t>;
  using Done = std::function<void(const CloudError&)>;

  virtual ~ICloudStorage() = default;
  virtual void LoadFile(const std::string& name, std::function<void(const CloudError&, Bytes)> onLoaded) = 0;
  virtual void LoadInt64(const std::string& key,
                         std::function<void(const CloudError&, int64_t)> onLoaded) = 0;
  // Both of them or neither.
  virtual void Store(const std::string& fileName, Bytes data, const std::string& key, int64_t value,
                     Done onStored) = 0;
  virtual void DeleteFile(const std::string& name, Done onDeleted) = 0;
  virtual void DeleteInt64(const std::string& key, Done onDeleted) = 0;
};

}  // namespace game
