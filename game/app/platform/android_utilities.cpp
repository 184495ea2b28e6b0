#include "game/app/platform/android_utilities.h"

#include <fmt/format.h>

#include <utility>

#include "engine/crash_log.h"
#include "engine/enum_names.h"
#include "engine/log.h"
#include "game/app/app_version.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/env.h"
#include "game/app/platform/update_game_popup.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/popups/simple_popups.h"

namespace game {

using namespace engine;

namespace {

using Status = GameServicesStatus;
constexpr auto GroupId = "Main", ChannelId = "default_channel";

IPlatformGameServices& GameServices() { return *Services::Current().GameServices; }
INotificationCentre& Notifications() { return *Services::Current().Notifications; }

void OpenSavedGame(const std::string& name,
                   std::function<void(Status, IPlatformGameServices::SavedGamePtr)> onOpened) {
  constexpr bool FromNetworkOnly = true, KeepsOriginalOnConflict = true;
  GameServices().OpenSavedGame(name, FromNetworkOnly, KeepsOriginalOnConflict, [=](Status status, auto game) {
    if (status != Status::Success)
      Log::Error(fmt::format("Open remote saved game failed with error: {}", NameOf(status)));
    onOpened(status, game);
  });
}

void ReadSavedGame(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) {
  OpenSavedGame(name, [onLoaded](Status opened, auto game) {
    if (opened != Status::Success) return onLoaded({});
    GameServices().ReadSavedGame(game, [onLoaded, game](Status status, Bytes data) {
      if (status != Status::Success) {
        Log::Error(fmt::format("Reading remote saved game data failed with error: {}", NameOf(status)));
        return onLoaded({});
      }
      Log::Info(fmt::format("Reading remote saved game data succeeded. File length: {}. Play time: {} s",
                            data.size(), game->PlayedTime.TotalSeconds()));
      using enum RemoteSaveFile::Presence;  // opening one makes it
      onLoaded({data.empty() ? Absent : Present, std::move(data), game->PlayedTime});
    });
  });
}

void WriteSavedGame(const std::string& name, const RemoteChange& change, std::function<void()> onOver) {
  OpenSavedGame(name, [change, onOver](Status opened, auto game) {
    if (opened != Status::Success) return onOver();
    auto onCommitted = [onOver](Status status) {
      if (status == Status::Success)
        Log::Info("Writing remote saved game data succeeded");
      else
        Log::Error(fmt::format("Writing remote saved game data failed with error: {}", NameOf(status)));
      onOver();
    };
    GameServices().CommitSavedGame(game, "Marrowgate save file", change.PlayTime, *change.Data, onCommitted);
  });
}

Routine UpdateNow(StoreUpdateInfo info, std::function<void()> onOver) {
  auto isOver = std::make_shared<bool>(false);
  constexpr bool MayDeleteAssetPacks = true;
  Services::Current().Updates->StartImmediateUpdate(info, MayDeleteAssetPacks,
                                                    [isOver](const std::string& error) {
                                                      if (!error.empty())
                                                        Log::Warning("The update failed: " + error);
                                                      *isOver = true;
                                                    });
  CrashLog::Note("Update found and started");
  co_await Until([isOver] { return *isOver; });
  onOver();
}

}  // namespace

AndroidUtilities::AndroidUtilities() : _writes(MakeShared<RemoteWrites>(&WriteSavedGame)) {}

bool AndroidUtilities::IsAuthenticated() const { return GameServices().IsSignedIn(); }

Routine AndroidUtilities::Authenticate() {
  auto& services = GameServices();
  services.EnableDebugLog();
  services.Activate();
  auto result = std::make_shared<std::optional<Status>>();
  services.SignIn([result](Status status) { *result = status; });
  if (!EnvUtils::IsInEditor()) co_await Until([result] { return result->has_value(); });

  bool isInitialized = *result == Status::Success;
  if (!isInitialized && *result) {
    auto& ui = *Managers::GlobalUi;
    auto isClosed = std::make_shared<bool>(false);  // however that happens
    auto tell = [&ui, isClosed] {
      auto& popup = ui.InstantiatePopup("SimplePopup");
      popup.GetInChildren<SimplePopup>().Initialize(TextOf(BasicCallToActions::GamesServicesDisabled), {});
      popup.Get<LuiPopup>().OnPopupClosedCallback += {&ui, [isClosed] { *isClosed = true; }};
    };
    bool isIntroOver = static_cast<bool>(ui.CurrentSceneController());  // an answer may come late
    isIntroOver ? ui.AddPopupOpenerToQueue(tell) : tell();
    co_await Until([isClosed] { return *isClosed; });
  }
  CrashLog::Note(fmt::format("Platform game services initialized: {}", isInitialized));
}

Routine AndroidUtilities::CheckForUpdates() {
  constexpr double LongestWait = 5;  // real seconds
  auto answer = std::make_shared<std::optional<StoreUpdateInfo>>();
  Services::Current().Updates->RequestUpdateInfo([answer](const StoreUpdateInfo& info) { *answer = info; });
  co_await UntilOrRealSeconds([answer] { return answer->has_value(); }, LongestWait);
  auto info = answer->value_or(StoreUpdateInfo{.Error = "NoAnswer"});
  if (!info.Error.empty()) Log::Info("The store doesn't tell whether there is an update: " + info.Error);
  if (!info.Error.empty() || !info.IsAvailable) co_return;

  bool isForced = IsAppOlderThan(Services::Current().RemoteConfiguration->Text("min_required_game_version"));
  auto hasStarted = std::make_shared<bool>(false);
  auto start = [info, hasStarted](const UpdateGamePopup::Action& end) {
    if (!std::exchange(*hasStarted, true)) Managers::Settings->StartRoutine(UpdateNow(info, end));
  };
  co_await UpdateGamePopup::Ask(start, !isForced);
  if (isForced) Managers::GlobalUi->InstantiatePopup("Popup - UpdateRequired");
}

bool AndroidUtilities::HasCloudSavesEnabled() const {
  return EnvUtils::IsInEditor() ? Managers::HalcyonServices->IsAuthenticated() : IsAuthenticated();
}

void AndroidUtilities::GetRemoteSaveFile(const std::string& name,
                                         std::function<void(RemoteSaveFile)> onLoaded) {
  if (Managers::HalcyonServices->IsAuthenticated())
    Managers::HalcyonServices->GetRemoteSaveFile(name, std::move(onLoaded));
  else if (IsAuthenticated())
    ReadSavedGame(name, std::move(onLoaded));
}

void AndroidUtilities::WriteRemoteSaveFile(const std::string& name, Bytes data, Duration playTime) {
  if (Managers::HalcyonServices->IsAuthenticated())
    Managers::HalcyonServices->WriteRemoteSaveFile(name, std::move(data), playTime);
  else if (IsAuthenticated())
    _writes->Add(name, {std::move(data), playTime});
}

Routine AndroidUtilities::RequestReviewHandler() {
  struct Review {
    std::optional<std::string> Error;
    std::string Info;
  };
  auto request = std::make_shared<Review>();
  auto& reviews = *Services::Current().Reviews;
  reviews.RequestReview(
      [request](const std::string& error, const std::string& info) { *request = {error, info}; });
  co_await Until([request] { return request->Error.has_value(); });
  if (!request->Error->empty()) {
    Log::Error("Requesting the review flow failed: " + *request->Error);
    co_return;
  }
  auto result = std::make_shared<std::optional<std::string>>();
  reviews.LaunchReview(request->Info, [result](const std::string& error) { *result = error; });
  co_await Until([result] { return result->has_value(); });
  if (!(*result)->empty()) Log::Error("Launching the review flow failed: " + **result);
}

void AndroidUtilities::InitializeNotificationCenter() {
  auto& centre = Notifications();
  centre.RegisterGroup(GroupId, "Main notifications");
  centre.RegisterChannel(ChannelId, "Default Channel", "All Marrowgate notifications", GroupId,
                         INotificationCentre::ChannelImportance::Default);
  centre.Initialize();
}

Routine AndroidUtilities::QueryLastRespondedNotification(std::function<void(std::optional<int>)> onAnswered) {
  onAnswered(Notifications().LastOpenedId());
  co_return;
}

void AndroidUtilities::ScheduleNotification(int id, const std::string& title, const std::string& description,
                                            DateTime fireTime) {
  Notifications().Send({id, title, description, "icon_0", fireTime, ChannelId});
}
void AndroidUtilities::CancelScheduledNotification(int id) { Notifications().Cancel(id); }
void AndroidUtilities::CancelAllNotifications() { Notifications().CancelAll(); }

}  // namespace game
