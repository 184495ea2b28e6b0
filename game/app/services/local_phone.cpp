// A desktop has no store, no notifications and no game services of its own: these say so, and remember.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/app/app.h"
#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "game/app/services/local_services.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/stand_in.h"
#include "game/app/services/stored_files.h"

namespace game {

namespace {

// Nobody is signed in, unless the file says {"gameServices": {"signIn": {"answer": "Success"}}}.
class LocalGameServices : public StandIn, public IPlatformGameServices {
 public:
  LocalGameServices() : StandIn("gameServices") {
    _games.Open(engine::App::Current().DataFolder() / "services" / "saved_games");
  }

  void EnableDebugLog() override { Note("enableDebugLog"); }
  void Activate() override { Note("activate"); }
  void SignIn(std::function<void(Status)> onOver) override {
    Note("signIn");
    auto status = StatusOf("signIn", Status::NotAuthenticated);
    Answer("signIn", [=, this] {
      _isSignedIn = status == Status::Success;
      onOver(status);
    });
  }
  bool IsSignedIn() const override { return _isSignedIn; }

  void OpenSavedGame(const std::string& name, bool fromNetworkOnly, bool keepsOriginalOnConflict,
                     std::function<void(Status, SavedGamePtr)> onOpened) override {
    Note("openSavedGame", {{"name", name},
                           {"fromNetworkOnly", fromNetworkOnly},
                           {"keepsOriginalOnConflict", keepsOriginalOnConflict}});
    auto status = StatusOf("openSavedGame", _isSignedIn ? Status::Success : Status::NotAuthenticated);
    Answer("openSavedGame", [=, this] {
      if (status != Status::Success) return onOpened(status, nullptr);
      engine::Duration playedTime{_games.Number(TimeOf(name)).value_or(0)};
      onOpened(status, std::make_shared<PlatformSavedGame>(name, playedTime));
    });
  }
  void ReadSavedGame(const SavedGamePtr& game, std::function<void(Status, Bytes)> onRead) override {
    Note("readSavedGame", {{"name", game->Name}});
    auto status = StatusOf("readSavedGame", Status::Success);
    Answer("readSavedGame", [=, this] {
      onRead(status, status == Status::Success ? _games.File(game->Name).value_or(Bytes()) : Bytes());
    });
  }
  void CommitSavedGame(const SavedGamePtr& game, const std::string& description, engine::Duration playedTime,
                       Bytes data, std::function<void(Status)> onCommitted) override {
    Note("commitSavedGame", {{"name", game->Name},
                             {"description", description},
                             {"playedTime", playedTime.Ticks},
                             {"size", data.size()}});
    auto status = StatusOf("commitSavedGame", Status::Success);
    Answer("commitSavedGame", [=, this] {
      if (status == Status::Success) _games.Store(game->Name, data, TimeOf(game->Name), playedTime.Ticks);
      onCommitted(status);
    });
  }

 private:
  bool _isSignedIn = false;
  StoredFiles _games;

  static std::string TimeOf(const std::string& name) { return name + " played"; }
  Status StatusOf(const char* call, Status usual) {
    if (Fails(call)) return Status::InternalError;
    auto name = AnswerOf(call, engine::NameOf(usual)).get<std::string>();
    auto status = engine::ValueNamed<Status>(name);
    if (!status) throw engine::ArgumentInvalid(fmt::format("{} can't answer '{}'", call, name));
    return *status;
  }
};

// {"updates": {"requestUpdateInfo": {"answer": true}}}: there is one.
class LocalUpdates : public StandIn, public IStoreUpdates {
 public:
  LocalUpdates() : StandIn("updates") {}

  void RequestUpdateInfo(std::function<void(const StoreUpdateInfo&)> onAnswered) override {
    Note("requestUpdateInfo");
    StoreUpdateInfo info{Fails("requestUpdateInfo") ? "InternalError" : "",
                         AnswerOf("requestUpdateInfo", false)};
    Answer("requestUpdateInfo", [=] { onAnswered(info); });
  }
  void StartImmediateUpdate(const StoreUpdateInfo&, bool mayDeleteAssetPacks, Done onOver) override {
    Note("startImmediateUpdate", {{"mayDeleteAssetPacks", mayDeleteAssetPacks}});
    std::string error = Fails("startImmediateUpdate") ? "InternalError" : "";
    Answer("startImmediateUpdate", [=] { onOver(error); });
  }
};

class LocalReviews : public StandIn, public IStoreReviews {
 public:
  LocalReviews() : StandIn("reviews") {}

  void RequestReview(std::function<void(const std::string&, const std::string&)> onReady) override {
    Note("requestReview");
    bool fails = Fails("requestReview");
    Answer("requestReview", [=] { fails ? onReady("InternalError", "") : onReady("", "review"); });
  }
  void LaunchReview(const std::string& info, Done onOver) override {
    Note("launchReview", {{"info", info}});
    std::string error = Fails("launchReview") ? "InternalError" : "";
    Answer("launchReview", [=] { onOver(error); });
  }
};

// They are kept, though nobody shows them. {"notifications": {"lastOpenedId": {"answer": 1100}}}: through
// that one the player came.
class LocalNotifications : public StandIn, public INotificationCentre {
 public:
  LocalNotifications() : StandIn("notifications") {}

  void RegisterGroup(const std::string& id, const std::string& name) override {
    Note("registerGroup", {{"id", id}, {"name", name}});
  }
  void RegisterChannel(const std::string& id, const std::string& name, const std::string& description,
                       const std::string& group, ChannelImportance importance) override {
    Note("registerChannel", {{"id", id},
                             {"name", name},
                             {"description", description},
                             {"group", group},
                             {"importance", importance}});
  }
  void Initialize() override { Note("initialize"); }
  void Initialize(const std::string& channelId, const std::string& name,
                  const std::string& description) override {
    Note("initialize", {{"channel", channelId}, {"name", name}, {"description", description}});
  }
  void RequestPermission() override { Note("requestPermission"); }
  void Send(const LocalNotification& notification) override {
    Json sent{{"id", notification.Id},
              {"title", notification.Title},
              {"text", notification.Text},
              {"icon", notification.SmallIcon},
              {"at", notification.FireTime.ToString()},
              {"channel", notification.Channel}};
    Note("send", sent);
    Json pending = PendingWithout(notification.Id);
    pending.push_back(std::move(sent));
    Remember(pending);
  }
  void Cancel(int id) override {
    Note("cancel", {{"id", id}});
    Remember(PendingWithout(id));
  }
  void CancelAll() override {
    Note("cancelAll");
    Remember(Json::array());
  }
  std::optional<int> LastOpenedId() const override {
    Json id = AnswerOf("lastOpenedId", {});
    return id.is_null() ? std::nullopt : std::optional(id.get<int>());
  }

 private:
  Json PendingWithout(int id) const {
    Json others = Json::array();
    for (const auto& notification : RememberedRecords({{"id", 0u}}))
      if (notification["id"] != id) others.push_back(notification);
    return others;
  }
};

// {"links": {"launchLink": {"answer": "marrowgate://wnp"},
//            "opened": [{"after": 20, "link": "marrowgate://winter-event"}]}}
class LocalLinks : public StandIn, public ILinks {
 public:
  LocalLinks() : StandIn("links") {
    for (const auto& opened : Setting("opened"))
      Later(opened.at("after"), [this, link = opened.at("link").get<std::string>()] { Opened.Invoke(link); });
  }

  std::string LaunchLink() const override { return AnswerOf("launchLink", ""); }
  void Open(const std::string& address) override {
    if (!IsOfTheWeb(address)) return engine::Log::Error("Only pages of the web are opened, not " + address);
    Note("open", {{"address", address}});
    if (engine::App::Current().HasWindow() && SDL_OpenURL(address.c_str()) != 0)
      engine::Log::Error(fmt::format("The browser doesn't open: {}", SDL_GetError()));
  }
};

}  // namespace

void LocalServices::AddPhone(Services& services) {
  services.GameServices = std::make_shared<LocalGameServices>();
  services.Updates = std::make_shared<LocalUpdates>();
  services.Reviews = std::make_shared<LocalReviews>();
  services.Notifications = std::make_shared<LocalNotifications>();
  services.Links = std::make_shared<LocalLinks>();
}

}  // namespace game
