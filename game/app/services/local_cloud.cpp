// A folder instead of a cloud. Two data folders that share one are two devices of one player:
//
//   {"cloud": {"folder": "/home/me/cloud", "account": "me"}}
#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/clock.h"
#include "engine/enum_names.h"
#include "engine/errors.h"
#include "game/app/services/cloud_services.h"
#include "game/app/services/local_services.h"
#include "game/app/services/stand_in.h"
#include "game/app/services/stored_files.h"

namespace game {

namespace {

using engine::GameClock;

class LocalCloud : public StandIn, public ICloudAccount, public ICloudSession, public ICloudStorage {
 public:
  using Bytes = StoredFiles::Bytes;

  LocalCloud() : StandIn("cloud") {}
  bool IsConfigured() const { return Setting("folder").is_string(); }

  void Initialize(const std::string& environmentName, std::function<void(bool)> onOver) override {
    Note("initialize", {{"environment", environmentName}});
    bool fails = Fails("initialize");
    Answer("initialize", [=] { onOver(!fails); });
  }

  // The account. Signing in with it can't fail unless the file wants it.

  void StartAccountSignIn(bool signUp) override {
    Note("startAccountSignIn", {{"signUp", signUp}});
    bool fails = Fails("startAccountSignIn");
    Answer("startAccountSignIn", [=, this] {
      if (fails) return AccountSignInFailed.Invoke("the account can't be reached");
      _accountToken = Account();
      AccountSignedIn.Invoke();
    });
  }
  std::string AccountToken() const override { return _accountToken; }

  // The session.

  bool IsSignedIn() const override { return !_player.empty(); }
  bool IsAuthorized() const override { return IsSignedIn() && !IsExpired(); }
  bool IsExpired() const override {
    Json lasts = Setting("sessionLasts");  // seconds
    return IsSignedIn() && lasts.is_number() && GameClock.realNow > _signedInAt + lasts.get<double>();
  }
  bool HasCachedToken() const override { return !RememberedPlayer().empty(); }
  void ResumeCachedSession() override {
    Note("resumeCachedSession");
    SignIn("resumeCachedSession", RememberedPlayer());
  }
  void SignInWithAccountToken(const std::string& token) override {
    Note("signInWithAccountToken");
    SignIn("signInWithAccountToken", token);
  }
  std::string PlayerId() const override { return _player; }

  std::optional<std::string> LastNotificationDate() const override {
    int64_t last = 0;
    for (const auto& notification : Notifications())
      last = std::max(last, notification.at("createdAt").get<int64_t>());
    return last ? std::optional(std::to_string(last)) : std::nullopt;
  }
  void FetchNotifications(std::function<void(std::vector<PlayerNotification>)> onFetched) override {
    Note("fetchNotifications");
    Answer("fetchNotifications", [=, this] { onFetched(AllNotifications()); });
  }

  // The storage.

  void LoadFile(const std::string& name, std::function<void(const CloudError&, Bytes)> onLoaded) override {
    Note("loadFile", {{"name", name}});
    Load("loadFile", [=, this] { return _files.File(name); }, std::move(onLoaded));
  }
  void LoadInt64(const std::string& key, std::function<void(const CloudError&, int64_t)> onLoaded) override {
    Note("loadInt64", {{"key", key}});
    Load("loadInt64", [=, this] { return _files.Number(key); }, std::move(onLoaded));
  }
  void Store(const std::string& fileName, Bytes data, const std::string& key, int64_t value,
             Done onStored) override {
    Note("store", {{"name", fileName}, {"size", data.size()}, {"key", key}, {"value", value}});
    Change("store", [=, this] { return _files.Store(fileName, data, key, value); }, std::move(onStored));
  }
  void DeleteFile(const std::string& name, Done onDeleted) override {
    Note("deleteFile", {{"name", name}});
    Change("deleteFile", [=, this] { return _files.Delete(name); }, std::move(onDeleted));
  }
  void DeleteInt64(const std::string& key, Done onDeleted) override {
    Note("deleteInt64", {{"key", key}});
    Change("deleteInt64", [=, this] { return _files.Delete(key); }, std::move(onDeleted));
  }

 private:
  std::string _accountToken, _player;
  double _signedInAt = 0;
  StoredFiles _files;

  std::string Account() const {
    Json account = Setting("account");
    return account.is_string() ? account.get<std::string>() : "player";
  }

  std::string RememberedPlayer() const {
    Json sessions = RememberedRecords({{"player", ""}});
    return sessions.empty() ? "" : sessions.front()["player"].get<std::string>();
  }

  void SignIn(const char* call, const std::string& player) {
    bool fails = Fails(call) || player.empty();
    Answer(call, [=, this] {
      if (fails) return SignInFailed.Invoke({"the cloud doesn't let the player in", AllNotifications()});
      _player = player;
      _signedInAt = GameClock.realNow;
      _files.Open(std::filesystem::path(Setting("folder").get<std::string>()) / player / "saves");
      Remember({{"player", player}});
      SignedIn.Invoke();
    });
  }

  // {"cloud": {"notifications": [{"message": "We are back", "createdAt": 20240508}]}}
  Json Notifications() const {
    Json notifications = Setting("notifications");
    return notifications.is_array() ? notifications : Json::array();
  }
  std::vector<PlayerNotification> AllNotifications() const {
    std::vector<PlayerNotification> all;
    for (const auto& notification : Notifications())
      all.push_back(
          {notification.at("message"), std::to_string(notification.at("createdAt").get<int64_t>())});
    return all;
  }

  // {"cloud": {"store": {"fails": 1, "answer": "RateLimit"}}}
  CloudError ErrorOf(const char* call) {
    using Kind = CloudError::ErrorKind;
    if (!IsSignedIn()) return {Kind::Validation, {}, "nobody is signed in"};
    if (!Fails(call)) return {};
    auto kind = engine::ValueNamed<Kind>(AnswerOf(call, "Other").get<std::string>());
    return {kind.value_or(Kind::Other), {}, fmt::format("{} fails", call)};
  }

  template <class Read, class T>
  void Load(const char* call, Read read, std::function<void(const CloudError&, T)> onLoaded) {
    auto error = ErrorOf(call);
    Answer(call, [=] {
      if (error) return onLoaded(error, {});
      auto found = read();
      if (!found)
        return onLoaded({CloudError::ErrorKind::Other, CloudError::ErrorReason::NotFound, "not found"}, {});
      onLoaded({}, std::move(*found));
    });
  }

  template <class Write>
  void Change(const char* call, Write write, Done onChanged) {
    auto error = ErrorOf(call);
    Answer(call, [=, this] {
      if (error) return onChanged(error);
      WaitFor(write(), onChanged);
    });
  }
  void WaitFor(engine::WriteTicket ticket, Done onChanged) {
    if (!ticket.IsOver()) return Later(0, [=, this] { WaitFor(ticket, onChanged); });
    onChanged(ticket.HasSucceeded()
                  ? CloudError()
                  : CloudError{CloudError::ErrorKind::Other, {}, "the folder can't be written"});
  }
};

}  // namespace

void LocalServices::AddCloud(Services& services) {
  auto cloud = std::make_shared<LocalCloud>();
  if (!cloud->IsConfigured()) return;
  services.CloudAccount = cloud;
  services.CloudSession = cloud;
  services.CloudStorage = cloud;
}

}  // namespace game
