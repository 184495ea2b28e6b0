#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/event.h"

// Who tells the makers of the game how it is played, and lets them change numbers of a published build.

namespace game {

struct AttributionConfig {
  enum class Detail { Debug, Info };

  std::string AppToken;
  bool IsProduction = false;  // else the sandbox
  Detail LogLevel = Detail::Debug;
  bool SendsInBackground = false, OpensDeferredLinks = false, SendsCostData = false, TracksPreinstall = false,
       AsksAdServices = false, ReadsAdvertisingId = false, IsForChildren = false, IsInKidsStore = false,
       HasLinkMe = false;
  std::string PreinstallFile;
};

// Knows what brought a player to the game.
class IAttribution {
 public:
  using Options = std::vector<std::pair<std::string, std::string>>;

  virtual ~IAttribution() = default;
  virtual void SendPartnerOptions(const std::string& partner,
                                  const Options& options) = 0;  // before the start
  virtual void Start(const AttributionConfig& config) = 0;
  virtual void Track(const std::string& eventToken) = 0;
  virtual void Track(const std::string& eventToken, double price, const std::string& currency) = 0;
  virtual void Track(const std::string& eventToken, double price, const std::string& currency,
                     const std::string& transactionId, const std::string& productId) = 0;
  virtual void TrackAdRevenue(const std::string& source, const std::string& placement,
                              const std::string& network, const std::string& unitId, double revenue,
                              const std::string& currency) = 0;
  virtual void ForgetMe() = 0;
};

struct AnalyticsConsents {
  bool AdStorage = false, AnalyticsStorage = false, AdPersonalization = false, AdUserData = false;
};

class IAnalytics {
 public:
  enum class DependencyStatus { Available, Missing, Outdated, Disabled };
  using Value = std::variant<std::string, int, double>;
  using Parameters = std::vector<std::pair<std::string, Value>>;

  virtual ~IAnalytics() = default;
  virtual void CheckDependencies(std::function<void(DependencyStatus)> onChecked) = 0;
  virtual void LogEvent(const std::string& name, const Parameters& parameters) = 0;
  virtual void SetConsent(const AnalyticsConsents& consents) = 0;
  virtual void ResetData() = 0;
};

// Numbers and texts that can be changed from outside. A key that has no value reads as "", 0 and false.
class IRemoteConfiguration {
 public:
  using Value = std::variant<std::string, int64_t, bool>;
  using Defaults = std::vector<std::pair<std::string, Value>>;

  virtual ~IRemoteConfiguration() = default;
  virtual void SetDefaults(const Defaults& defaults, std::function<void()> onSet) = 0;
  virtual void FetchAndActivate(std::function<void(bool hasSucceeded)> onOver) = 0;
  virtual std::string Text(const std::string& key) const = 0;
  virtual int64_t Int64(const std::string& key) const = 0;
  virtual bool Flag(const std::string& key) const = 0;
};

// Messages from the makers to all players.
class ICloudMessaging {
 public:
  virtual ~ICloudMessaging() = default;
  virtual void Initialize() = 0;

  engine::SafeAction<const std::string&> MessageReceived;  // with its sender
};

}  // namespace game
