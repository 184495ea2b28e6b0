#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/assets.h"
#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "game/app/cloud/remote_writes.h"
#include "game/core/engine_types.h"
#include "game/save/remote_saves.h"

namespace game {

struct CloudError;
struct PlayerNotification;
struct SignInError;

// The player's account in the cloud, and the copies of his saves there. Without a cloud nobody is signed in.
class HalcyonServicesManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _loginPopup, _successfullyLoggedInText)
  using Action = std::function<void()>;
  using OnLoaded = std::function<void(RemoteSaveFile)>;

  static bool IsConfigured();
  bool IsAuthenticated() const;
  std::string PlayerId() const;  // empty when nobody is signed in

  Routine InitializeHalcyonServices();      // may take for ever
  Routine AuthenticateToHalcyonServices();  // with the session of an earlier start
  Routine RefreshAuthenticationIfNeeded();
  Routine LoginToPlayerAccountThenAuthenticate(Action onOver);  // asks the player first
  Routine PromptAuthenticationChoice();

  // For the popup that asks.
  void HandleHalcyonAccountLogin(Action onSuccess, Action onFailure);
  void CancelHalcyonAccountLogin();

  void GetRemoteSaveFile(const std::string& saveFileName, OnLoaded onLoaded);
  void WriteRemoteSaveFile(const std::string& saveFileName, Bytes data, engine::Duration playTime);
  void DeleteRemoteSaveFile(const std::string& saveFileName);

  void OnCreated() override;

 private:
  engine::AssetRef<engine::SceneObject> _loginPopup;
  engine::LocalizedText _successfullyLoggedInText;
  bool _isInitialized = false;
  bool _hasChosen = false;                // how to sign in
  std::optional<bool> _lastSignInResult;  // nothing while one is under way
  Action _onAccountSignIn, _onAccountSignInFailed;
  std::shared_ptr<RemoteWrites> _writes;

  bool HasValidSession() const;
  Routine InitializeIfNeeded();
  Routine SignIn(Action start);
  void OnPlayerAccountServiceSignedIn();
  void OnPlayerAccountServiceSignInFailed(const std::string& error);
  void OnAuthenticationServiceSignedIn();
  void OnAuthenticationServiceSignInFailed(const SignInError& error);
  void ShowNewNotifications();
  void Send(const std::string& name, const RemoteChange& change, Action onOver);
};

}  // namespace game
