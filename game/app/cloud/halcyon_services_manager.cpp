#include "game/app/cloud/halcyon_services_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <utility>

#include "engine/log.h"
#include "engine/settings_store.h"
#include "engine/template.h"
#include "game/app/cloud/cloud_saves.h"
#include "game/app/cloud/login_popup.h"
#include "game/app/env.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/cloud_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HalcyonServicesManager);

namespace {

constexpr double LongestInitialization = 10, LongestSignIn = 10;  // real seconds
constexpr auto MostRecentNotificationDate = "MostRecentNotificationDate";

int64_t NumberOf(const std::string& text) {  // 0 when it is none
  int64_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

std::string CloudNameOf(std::string saveFileName) {
  std::ranges::replace(saveFileName, '.', '-');
  return saveFileName;
}
std::string PlayTimeKeyOf(const std::string& cloudName) { return cloudName + "-playtime"; }

void Report(const CloudError& error, const char* what) {
  if (error) Log::Error(fmt::format("The save in the cloud could not be {}: {}", what, error.Text));
}

void LoadPlayTime(const std::string& cloudName, Bytes data,
                  const HalcyonServicesManager::OnLoaded& onLoaded) {
  auto onPlayTime = [data = std::move(data), onLoaded](const CloudError& error, int64_t ticks) mutable {
    bool isKnown = !error || error.IsNotFound();
    if (!isKnown) Report(error, "loaded");
    auto presence = isKnown ? RemoteSaveFile::Presence::Present : RemoteSaveFile::Presence::Unknown;
    onLoaded({presence, std::move(data), {ticks}});
  };
  Services::Current().CloudStorage->LoadInt64(PlayTimeKeyOf(cloudName), std::move(onPlayTime));
}

}  // namespace

void HalcyonServicesManager::OnCreated() {
  Managers::HalcyonServices = this;
  if (Managers::SaveManager) Managers::SaveManager->RemoteSaves = std::make_shared<CloudSaves>();
  _writes = MakeShared<RemoteWrites>([this](const std::string& name, const RemoteChange& change,
                                            Action onOver) { Send(name, change, std::move(onOver)); });
}

bool HalcyonServicesManager::IsConfigured() {
  return Services::Exists() && Services::Current().CloudSession != nullptr;
}
bool HalcyonServicesManager::IsAuthenticated() const {
  return _isInitialized && Services::Current().CloudSession->IsSignedIn();
}
std::string HalcyonServicesManager::PlayerId() const {
  return IsAuthenticated() ? Services::Current().CloudSession->PlayerId() : "";
}
// One that has run out is still signed in.
bool HalcyonServicesManager::HasValidSession() const {
  if (!IsAuthenticated()) return false;
  const auto& session = *Services::Current().CloudSession;
  return session.IsAuthorized() && !session.IsExpired();
}

Routine HalcyonServicesManager::InitializeHalcyonServices() {
  if (_isInitialized || !IsConfigured()) co_return;
  const auto* buildType = BuildType::GetBuildTypeFromInternalName(EnvUtils::GetCurrentBuildType());
  if (!buildType) {
    Log::Warning("This build belongs to no environment of the cloud: it goes without");
    co_return;
  }
  auto result = std::make_shared<std::optional<bool>>();
  auto& services = Services::Current();
  services.CloudAccount->Initialize(buildType->HalcyonName,
                                    [result](bool hasSucceeded) { *result = hasSucceeded; });
  co_await Until([result] { return result->has_value(); });
  if (!**result) {
    Log::Error("The cloud can't be reached");
    co_return;
  }
  if (std::exchange(_isInitialized, true)) co_return;
  services.CloudSession->SignedIn += {this, &HalcyonServicesManager::OnAuthenticationServiceSignedIn};
  services.CloudSession->SignInFailed += {this, &HalcyonServicesManager::OnAuthenticationServiceSignInFailed};
  services.CloudAccount->AccountSignedIn += {this, &HalcyonServicesManager::OnPlayerAccountServiceSignedIn};
  services.CloudAccount->AccountSignInFailed +=
      {this, &HalcyonServicesManager::OnPlayerAccountServiceSignInFailed};
  Log::Info("Halcyon game service initialization completed");
}

// There may have been no network at the start.
Routine HalcyonServicesManager::InitializeIfNeeded() {
  if (_isInitialized || !IsConfigured()) co_return;
  auto start = StartRoutine(InitializeHalcyonServices());
  co_await UntilOrRealSeconds(Ended(start).isOver, LongestInitialization);
}

// Signing in.

Routine HalcyonServicesManager::SignIn(Action start) {
  _lastSignInResult.reset();
  start();
  co_await UntilOrRealSeconds([this] { return _lastSignInResult.has_value(); }, LongestSignIn);
  if (!_lastSignInResult) Log::Warning("Signing in takes too long: the game goes on without the cloud");
}

Routine HalcyonServicesManager::AuthenticateToHalcyonServices() {
  bool canResume = _isInitialized && !HasValidSession() &&
                   Managers::Settings->GetLoginType() == LoginType::HalcyonAccount &&
                   Services::Current().CloudSession->HasCachedToken();
  if (canResume) co_await SignIn([] { Services::Current().CloudSession->ResumeCachedSession(); });
}

Routine HalcyonServicesManager::RefreshAuthenticationIfNeeded() {
  if (Managers::Settings->GetLoginType() != LoginType::HalcyonAccount || HasValidSession()) co_return;
  co_await InitializeIfNeeded();
  co_await AuthenticateToHalcyonServices();
}

Routine HalcyonServicesManager::LoginToPlayerAccountThenAuthenticate(Action onOver) {
  co_await InitializeIfNeeded();
  bool isUnwanted = false;
  if (_isInitialized && !IsAuthenticated()) {
    co_await PromptAuthenticationChoice();
    isUnwanted = !_hasChosen || Managers::Settings->GetLoginType() != LoginType::HalcyonAccount;
    if (!isUnwanted)
      co_await SignIn([] {
        auto& services = Services::Current();
        services.CloudSession->SignInWithAccountToken(services.CloudAccount->AccountToken());
      });
  }
  if (IsConfigured() && !isUnwanted && !IsAuthenticated())
    Managers::GlobalUi->OpenLateAnswer(
        [] { Managers::GlobalUi->OpenSimplePopup(LocalizedText("Cloud", "SignInFailed").Text()); });
  onOver();
}

Routine HalcyonServicesManager::PromptAuthenticationChoice() {
  _hasChosen = false;
  auto question = std::make_shared<bool>();  // goes with its popup, also before that is opened
  auto isOver = [open = std::weak_ptr(question)] { return open.expired(); };
  Managers::GlobalUi->OpenLateAnswer([self = Ref(this), question = std::move(question)] {
    auto& popup = Managers::GlobalUi->InstantiatePopup(self->_loginPopup);
    popup.GetInChildren<LoginPopup>().OnLoginSuccess = [self, question] { self->_hasChosen = true; };
  });
  co_await Until([this, isOver] { return _hasChosen || isOver(); });  // who closes it has chosen nothing
}

void HalcyonServicesManager::HandleHalcyonAccountLogin(Action onSuccess, Action onFailure) {
  _onAccountSignIn = std::move(onSuccess);
  _onAccountSignInFailed = std::move(onFailure);
  Services::Current().CloudAccount->StartAccountSignIn(false);
}

void HalcyonServicesManager::CancelHalcyonAccountLogin() {
  _onAccountSignIn = _onAccountSignInFailed = nullptr;
}

void HalcyonServicesManager::OnPlayerAccountServiceSignedIn() {
  _onAccountSignInFailed = nullptr;
  auto onSignIn = std::exchange(_onAccountSignIn, nullptr);
  if (!onSignIn) return;  // the player has thought better of it
  Managers::Settings->SetLoginType(LoginType::HalcyonAccount);
  onSignIn();
}

void HalcyonServicesManager::OnPlayerAccountServiceSignInFailed(const std::string& error) {
  Log::Error("Signing in to the account failed: " + error);
  _onAccountSignIn = nullptr;
  if (auto onFailed = std::exchange(_onAccountSignInFailed, nullptr)) onFailed();
}

void HalcyonServicesManager::OnAuthenticationServiceSignedIn() {
  Managers::GlobalUi->DisplayNotification(_successfullyLoggedInText.Text());
  _lastSignInResult = true;
  ShowNewNotifications();
}

void HalcyonServicesManager::OnAuthenticationServiceSignInFailed(const SignInError& error) {
  for (const auto& notification : error.Notifications)
    Managers::GlobalUi->DisplayNotification(notification.Message);
  Log::Error("Signing in to the cloud failed: " + error.Text);
  _lastSignInResult = false;
}

void HalcyonServicesManager::ShowNewNotifications() {
  auto& session = *Services::Current().CloudSession;
  int64_t newest = NumberOf(session.LastNotificationDate().value_or(""));
  int64_t seen = NumberOf(SettingsStore::Current().GetText(MostRecentNotificationDate, "0"));
  if (newest <= seen) return;
  session.FetchNotifications([newest, seen](const std::vector<PlayerNotification>& notifications) {
    for (const auto& notification : notifications)
      if (NumberOf(notification.CreatedAt) > seen)
        Managers::GlobalUi->DisplayNotification(notification.Message);
    SettingsStore::Current().Set(MostRecentNotificationDate, std::to_string(newest));
  });
}

// Copies of saves.

void HalcyonServicesManager::GetRemoteSaveFile(const std::string& saveFileName, OnLoaded onLoaded) {
  if (!IsAuthenticated()) return onLoaded({});
  auto name = CloudNameOf(saveFileName);
  auto onFile = [name, onLoaded](const CloudError& error, Bytes data) {
    if (!error) return LoadPlayTime(name, std::move(data), onLoaded);
    if (error.IsNotFound()) {
      Log::Info("There is no save in the cloud");
      return onLoaded({RemoteSaveFile::Presence::Absent});
    }
    Report(error, "loaded");
    onLoaded({});
  };
  Services::Current().CloudStorage->LoadFile(name, onFile);
}

void HalcyonServicesManager::WriteRemoteSaveFile(const std::string& saveFileName, Bytes data,
                                                 Duration playTime) {
  if (IsAuthenticated()) _writes->Add(CloudNameOf(saveFileName), {std::move(data), playTime});
}

void HalcyonServicesManager::DeleteRemoteSaveFile(const std::string& saveFileName) {
  if (IsAuthenticated()) _writes->Add(CloudNameOf(saveFileName), {});
}

void HalcyonServicesManager::Send(const std::string& name, const RemoteChange& change, Action onOver) {
  auto& storage = *Services::Current().CloudStorage;
  auto key = PlayTimeKeyOf(name);
  if (change.Data) {
    storage.Store(name, *change.Data, key, change.PlayTime.Ticks, [onOver](const CloudError& error) {
      Report(error, "written");
      if (!error) Log::Info("Writing remote saved game data succeeded");
      onOver();
    });
  } else {
    storage.DeleteFile(name, [=](const CloudError& fileError) {
      Report(fileError, "deleted");
      Services::Current().CloudStorage->DeleteInt64(key, [=](const CloudError& error) {
        Report(error, "deleted");
        if (!fileError && !error)
          Log::Info(fmt::format("Deleted save file {} from Halcyon Cloud Save", name));
        onOver();
      });
    });
  }
}

}  // namespace game
