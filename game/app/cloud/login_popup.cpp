#include "game/app/cloud/login_popup.h"

#include <utility>

#include "engine/template.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/services/ads_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

REGISTER_TYPE(LoginPopup);
REGISTER_TYPE(HalcyonAccountLinksPopup);
REGISTER_TYPE(TrackingConsentPrePopup);

void LoginPopup::OnCreated() {
  _popup = Owner().FindInParents<LuiPopup>();
  SetIsWaitingForHalcyonCallback(false);
}

void LoginPopup::OnDisabled() {
  if (std::exchange(_isWaiting, false)) Managers::HalcyonServices->CancelHalcyonAccountLogin();
}

// The player can still cancel, so the loader that covers everything would be in his way.
void LoginPopup::SetIsWaitingForHalcyonCallback(bool isWaiting) {
  _isWaiting = isWaiting;
  _authenticationButtons->SetActive(!isWaiting);
  _waiting->SetActive(isWaiting);
  if (_popup) _popup->SelectDefaultButton();
}

void LoginPopup::OnGuestLogin() {
  Managers::Settings->SetLoginType(LoginType::Guest);
  Succeed();
}

void LoginPopup::OnHalcyonAccountLogin() {
  SetIsWaitingForHalcyonCallback(true);
  Managers::HalcyonServices->HandleHalcyonAccountLogin([self = Ref(this)] { self->Succeed(); },
                                                       [self = Ref(this)] { self->Fail(); });
}

void LoginPopup::Succeed() {
  _isWaiting = false;
  _popup->CloseWhenAllowed();
  if (OnLoginSuccess) OnLoginSuccess();
}

void LoginPopup::Fail() {
  SetIsWaitingForHalcyonCallback(false);
  Managers::GlobalUi->OpenLateAnswer(
      [text = _failedToLoginText.Text()] { Managers::GlobalUi->OpenSimplePopup(text); });
}

void LoginPopup::OnCancel() {
  Managers::HalcyonServices->CancelHalcyonAccountLogin();
  SetIsWaitingForHalcyonCallback(false);
}

void HalcyonAccountLinksPopup::OnCreated() {
  auto player = Managers::HalcyonServices->PlayerId();
  _account->Text = player.empty() ? _notSignedInText.Text() : player;
}

void TrackingConsentPrePopup::OnCreated() {
  bool isAsked = Services::Current().AdsConsent->ConsentGeography() == ConsentGeography::DataProtectionRegion;
  _message->Text = _aboutAds.Text() + (isAsked ? " " + _nextQuestion.Text() : "");
}

// Not before the popup takes answers.
void TrackingConsentPrePopup::RequestAuthorizationTracking() {
  if (Owner().FindInParents<LuiPopup>()->CanClose()) OnContinue.Invoke();
}

}  // namespace game
