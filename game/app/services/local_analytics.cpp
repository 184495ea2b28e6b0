// Nobody looks at how the game is played on a desktop: these only remember what they were told.
#include <nlohmann/json.hpp>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/local_services.h"
#include "game/app/services/stand_in.h"

namespace game {

namespace {

template <class Pairs>
Json Record(const Pairs& pairs) {
  Json record = Json::object();
  for (const auto& [key, value] : pairs)
    std::visit([&record, &key](const auto& plain) { record[key] = plain; }, value);
  return record;
}

class LocalAttribution : public StandIn, public IAttribution {
 public:
  LocalAttribution() : StandIn("attribution") {}

  void SendPartnerOptions(const std::string& partner, const Options& options) override {
    Json record = Json::object();
    for (const auto& [key, value] : options) record[key] = value;
    Note("sendPartnerOptions", {{"partner", partner}, {"options", record}});
  }
  void Start(const AttributionConfig& config) override {
    Note("start", {{"appToken", config.AppToken},
                   {"environment", config.IsProduction ? "production" : "sandbox"},
                   {"logLevel", engine::NameOf(config.LogLevel)},
                   {"sendsInBackground", config.SendsInBackground},
                   {"opensDeferredLinks", config.OpensDeferredLinks},
                   {"sendsCostData", config.SendsCostData},
                   {"tracksPreinstall", config.TracksPreinstall},
                   {"asksAdServices", config.AsksAdServices},
                   {"readsAdvertisingId", config.ReadsAdvertisingId},
                   {"isForChildren", config.IsForChildren},
                   {"isInKidsStore", config.IsInKidsStore},
                   {"hasLinkMe", config.HasLinkMe},
                   {"preinstallFile", config.PreinstallFile}});
  }
  void Track(const std::string& eventToken) override { Note("track", {{"token", eventToken}}); }
  void Track(const std::string& eventToken, double price, const std::string& currency) override {
    Note("track", {{"token", eventToken}, {"price", price}, {"currency", currency}});
  }
  void Track(const std::string& eventToken, double price, const std::string& currency,
             const std::string& transactionId, const std::string& productId) override {
    Note("track", {{"token", eventToken},
                   {"price", price},
                   {"currency", currency},
                   {"transaction", transactionId},
                   {"product", productId}});
  }
  void TrackAdRevenue(const std::string& source, const std::string& placement, const std::string& network,
                      const std::string& unitId, double revenue, const std::string& currency) override {
    Note("trackAdRevenue", {{"source", source},
                            {"placement", placement},
                            {"network", network},
                            {"unit", unitId},
                            {"revenue", revenue},
                            {"currency", currency}});
  }
  void ForgetMe() override { Note("forgetMe"); }
};

class LocalAnalytics : public StandIn, public IAnalytics {
 public:
  LocalAnalytics() : StandIn("analytics") {}

  void CheckDependencies(std::function<void(DependencyStatus)> onChecked) override {
    Note("checkDependencies");
    auto name = AnswerOf("checkDependencies", "Available").get<std::string>();
    auto status = engine::ValueNamed<DependencyStatus>(name);
    if (!status) throw engine::ArgumentInvalid("checkDependencies can't answer '" + name + "'");
    Answer("checkDependencies", [=] { onChecked(*status); });
  }
  void LogEvent(const std::string& name, const Parameters& parameters) override {
    Note("logEvent", {{"name", name}, {"parameters", Record(parameters)}});
  }
  void SetConsent(const AnalyticsConsents& consents) override {
    Note("setConsent", {{"adStorage", consents.AdStorage},
                        {"analyticsStorage", consents.AnalyticsStorage},
                        {"adPersonalization", consents.AdPersonalization},
                        {"adUserData", consents.AdUserData}});
  }
  void ResetData() override { Note("resetData"); }
};

// The file's own values lie over the defaults once they were fetched:
// {"remoteConfiguration": {"values": {"min_required_game_version": "2.0.0"}}}.
class LocalRemoteConfiguration : public StandIn, public IRemoteConfiguration {
 public:
  LocalRemoteConfiguration() : StandIn("remoteConfiguration") {}

  void SetDefaults(const Defaults& defaults, std::function<void()> onSet) override {
    Note("setDefaults");
    _defaults = Record(defaults);
    Answer("setDefaults", std::move(onSet));
  }
  void FetchAndActivate(std::function<void(bool)> onOver) override {
    Note("fetchAndActivate");
    bool fails = Fails("fetchAndActivate");
    Answer("fetchAndActivate", [=, this] {
      Json values = Setting("values");
      if (!fails && values.is_object()) _fetched = values;
      onOver(!fails);
    });
  }
  std::string Text(const std::string& key) const override { return Read<std::string>(key); }
  int64_t Int64(const std::string& key) const override { return Read<int64_t>(key); }
  bool Flag(const std::string& key) const override { return Read<bool>(key); }

 private:
  Json _defaults = Json::object(), _fetched = Json::object();

  template <class T>
  T Read(const std::string& key) const {
    for (const Json* values : {&_fetched, &_defaults})
      if (auto found = values->find(key); found != values->end())
        return found->type() == Json(T()).type() || (found->is_number_integer() && std::is_same_v<T, int64_t>)
                   ? found->get<T>()
                   : T();
    return T();
  }
};

class LocalMessaging : public StandIn, public ICloudMessaging {
 public:
  LocalMessaging() : StandIn("messaging") {}
  void Initialize() override { Note("initialize"); }
};

}  // namespace

void LocalServices::AddAnalytics(Services& services) {
  services.Attribution = std::make_shared<LocalAttribution>();
  services.Analytics = std::make_shared<LocalAnalytics>();
  services.RemoteConfiguration = std::make_shared<LocalRemoteConfiguration>();
  services.Messaging = std::make_shared<LocalMessaging>();
}

}  // namespace game
