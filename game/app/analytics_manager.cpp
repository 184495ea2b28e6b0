#include "game/app/analytics_manager.h"

#include <fmt/format.h>

#include <memory>
#include <optional>
#include <utility>

#include "engine/clock.h"
#include "engine/enum_names.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/app/env.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/services/ads_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/progression/inventory_item_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AnalyticsManager);

namespace {

// What the makers can change in a published build.
const IRemoteConfiguration::Defaults RemoteDefaults = {
    {"battle_pass_end_date", "2023-09-04"},
    {"min_required_game_version", "1.0.0"},
    {"latest_game_version", "1.0.0"},
    {"fanarts", R"({"fanarts": [
      {"artistName": "MrsTrivet", "artistSocialLink": "", "artUrl": "GalleryTheGuild"},
      {"artistName": "MrLint", "artistSocialLink": "", "artUrl": "GalleryYesterdaysMap"},
      {"artistName": "Sorrel", "artistSocialLink": "", "artUrl": "GalleryWashingDay"},
      {"artistName": "Osk", "artistSocialLink": "", "artUrl": "GalleryAQuietRune"},
      {"artistName": "Pip", "artistSocialLink": "", "artUrl": "GalleryTheyFollowedMeHome"}]})"},
    {"seasonal_event", "default"},
    {"events_configuration", "[]"},
    {"fountain_ads_amount", int64_t{0}},
    {"popup_offers_strict_mode", false},
    {"whatsnew_popup_version", ""},
    {"whatsnew_popup_new", ""},
    {"whatsnew_popup_balance", ""},
    {"whatsnew_popup_progression", ""},
    {"whatsnew_popup_monetization", ""},
};

const char* Flag(bool isSet) { return isSet ? "1" : "0"; }

}  // namespace

void AnalyticsManager::OnCreated() { Managers::Analytics = this; }

// Beginning.

Routine AnalyticsManager::InitializeAnalyticsAsync() {
  Services::Current().RemoteConfiguration->SetDefaults(RemoteDefaults, [] {});  // even if nobody answers
  if (_disableAnalytics) _isInitializationOver = true;
  if (_isInitializationOver) co_return;
  using Status = IAnalytics::DependencyStatus;
  auto status = std::make_shared<std::optional<Status>>();
  Services::Current().Analytics->CheckDependencies([status](Status found) { *status = found; });
  co_await Until([status] { return status->has_value(); });
  if (*status == Status::Available) {
    Log::Info("Analytics are available");
    _dependenciesAreResolved = true;
    co_await InitializeRemoteConfig();
    InitializeMessaging();
  } else {
    Log::Error(fmt::format("Analytics can't begin: {}", NameOf(**status)));
  }
  _isInitializationOver = true;
}

Routine AnalyticsManager::InitializeRemoteConfig() {
  auto& remote = *Services::Current().RemoteConfiguration;
  auto isSet = std::make_shared<bool>(false), isFetched = std::make_shared<bool>(false);
  remote.SetDefaults(RemoteDefaults, [isSet] { *isSet = true; });
  co_await Until([isSet] { return *isSet; });
  remote.FetchAndActivate([isFetched](bool) { *isFetched = true; });  // without news the last values hold
  co_await Until([isFetched] { return *isFetched; });
}

void AnalyticsManager::InitializeMessaging() {
  auto& messaging = *Services::Current().Messaging;
  Handler<const std::string&> onMessage(this, &AnalyticsManager::OnMessageReceived);
  messaging.MessageReceived -= onMessage;  // the settings screen may ask for it again
  messaging.MessageReceived += onMessage;
  messaging.Initialize();
}

void AnalyticsManager::OnMessageReceived(const std::string& sender) {
  Log::Info("Received a new message from: " + sender);
}

void AnalyticsManager::InitializeAttribution() {
  if (std::exchange(_hasStartedAttribution, true)) return;
  const auto& consent = *Services::Current().AdsConsent;
  bool isProtected = consent.ConsentGeography() == ConsentGeography::DataProtectionRegion;
  bool mayPersonalize = !isProtected || consent.HasUserConsent();
  auto& attribution = *Services::Current().Attribution;
  attribution.SendPartnerOptions("google_dma", {{"eea", Flag(isProtected)},
                                                {"ad_personalization", Flag(mayPersonalize)},
                                                {"ad_user_data", Flag(mayPersonalize)}});
  bool isLive = EnvUtils::IsProdOrOpenBetaAndNotInEditor();
  using enum AttributionConfig::Detail;
  attribution.Start({.AppToken = Managers::PlatformUtilities->AttributionAppToken(),
                     .IsProduction = isLive,
                     .LogLevel = isLive ? Info : Debug,
                     .OpensDeferredLinks = true,
                     .AsksAdServices = true,
                     .ReadsAdvertisingId = true,
                     .PreinstallFile = ""});
}

// What is sent.

bool AnalyticsManager::MayTell() {
  return EnvUtils::IsProdOrOpenBetaAndNotInEditor() && Managers::Settings->HasGatheredConsent();
}

std::string AnalyticsManager::TokenOf(AttributionEvents type) {
  auto token = MayTell() ? Managers::PlatformUtilities->GetAttributionEventByType(type) : "";
  return token.find_first_not_of(" \t") == token.npos ? "" : token;
}

void AnalyticsManager::LogAnalyticsEvent(const std::string& name, const Parameters& parameters) {
  if (_dependenciesAreResolved && MayTell()) Services::Current().Analytics->LogEvent(name, parameters);
}

void AnalyticsManager::LogAttributionEvent(AttributionEvents type) {
  if (auto token = TokenOf(type); !token.empty()) Services::Current().Attribution->Track(token);
}

void AnalyticsManager::OnPurchaseSuccess(double price, const std::string& currency,
                                         const std::string& transactionId,
                                         const std::string& storeProductId) {
  if (auto token = TokenOf(AttributionEvents::IAPPurchase); !token.empty())
    Services::Current().Attribution->Track(token, price, currency, transactionId, storeProductId);
}

void AnalyticsManager::DeleteUserData() {
  auto& services = Services::Current();
  services.Attribution->ForgetMe();
  services.Analytics->SetConsent({});  // denies all
  services.Analytics->ResetData();
  services.AdsConsent->SetUserConsent(false);
}

// What is asked.

int AnalyticsManager::GetFountainsWithAdsAmount() const {
  return static_cast<int>(Services::Current().RemoteConfiguration->Int64("fountain_ads_amount"));
}

void AnalyticsManager::RequestReviewFlow(bool bypassTimeLimit) {
  constexpr double DaysBetween = 15;
  auto& settings = *Managers::Settings;
  if (!bypassTimeLimit && settings.TimeSinceLastReviewRequest().TotalDays() < DaysBetween) return;
  StartRoutine(Managers::PlatformUtilities->RequestReviewHandler());
  settings.SetLastReviewRequestDate(GameClock.LocalNow());
}

}  // namespace game
