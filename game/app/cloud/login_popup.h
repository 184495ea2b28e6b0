#pragma once

#include <functional>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class LuiPopup;

// Where the player's saves are to lie: on this device only, or with his account. Whoever closes it has chosen
// nothing.
class LoginPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _failedToLoginText, _authenticationButtons, _waiting)
  OPERATIONS(engine::Component, OnGuestLogin, OnHalcyonAccountLogin, OnCancel)

  std::function<void()> OnLoginSuccess;

  void OnGuestLogin();
  void OnHalcyonAccountLogin();  // goes on outside of the game
  void OnCancel();

  void OnCreated() override;
  void OnDisabled() override;

 private:
  engine::LocalizedText _failedToLoginText;
  Ref<engine::SceneObject> _authenticationButtons, _waiting;
  Ref<LuiPopup> _popup;
  bool _isWaiting = false;

  void SetIsWaitingForHalcyonCallback(bool isWaiting);
  void Succeed();
  void Fail();
};

// Shows with which account the player is signed in.
class HalcyonAccountLinksPopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _account, _notSignedInText)
  void OnCreated() override;

 private:
  Ref<engine::Label> _account;
  engine::LocalizedText _notSignedInText;
};

// Tells about ads, and what the next question is about where the player is asked for his consent.
class TrackingConsentPrePopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _message, _aboutAds, _nextQuestion)
  OPERATIONS(engine::Component, RequestAuthorizationTracking)

  engine::SafeAction<> OnContinue;
  void RequestAuthorizationTracking();

  void OnCreated() override;

 private:
  Ref<engine::Label> _message;
  engine::LocalizedText _aboutAds, _nextQuestion;
};

}  // namespace game
