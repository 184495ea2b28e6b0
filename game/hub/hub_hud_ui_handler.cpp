#include "game/hub/hub_hud_ui_handler.h"

#include <utility>

#include "engine/template.h"
#include "game/app/offers/popup_offers_controller.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PopupOfferHudButtonUiHandler);
REGISTER_TYPE(HubHudUiHandler);

void PopupOfferHudButtonUiHandler::Initialize(const Ref<PopupOfferCategoryController>& category) {
  _category = category;
  _icon->Sprite = _category->Config->ButtonIcon;
  OnEnabled();
}

// A menu over the HUD stops the countdown, but not the time.
void PopupOfferHudButtonUiHandler::OnEnabled() {
  StopRoutine(_countdown);
  if (_category) _countdown = StartRoutine(UpdateTimer());
}

Routine PopupOfferHudButtonUiHandler::UpdateTimer() {
  for (bool isOver = false; !isOver;) {
    auto remaining = _category ? Managers::CashShop->PopupOffers()->RemainingTime(*_category) : Duration();
    isOver = remaining <= Duration();
    _timer->Text = TimeUtils::ToStringWithShortIndicators(remaining);
    co_await RealSeconds(1);
  }
  Owner().SetActive(false);
}

void PopupOfferHudButtonUiHandler::OnClick() {
  _category->DisplayPopup(Managers::CashShop->PopupOffers()->LatestOfferProgress, false, false);
}

HubHudUiHandler* HubHudUiHandler::InCurrentScene() {
  const auto& views = Managers::GlobalUi->CurrentSceneController();
  auto* hud = views ? views->TryGetView(LuiViewType::Hud) : nullptr;
  return hud ? hud->Owner().FindInChildren<HubHudUiHandler>() : nullptr;
}

namespace {
PopupOfferCategoryController* RunningOffer() {
  auto* offers = Managers::CashShop->PopupOffers();
  return offers ? offers->GetActiveOfferCategory() : nullptr;
}
}  // namespace

void HubHudUiHandler::OnStarted() {
  HidePopupOfferButton();
  if (auto* running = RunningOffer()) DisplayPopupOfferButton(running);
  Managers::CashShop->OnCashShopStateUpdated += {this, &HubHudUiHandler::HideOfferOnceBought};
}

void HubHudUiHandler::HideOfferOnceBought() {
  if (!RunningOffer()) HidePopupOfferButton();
}

void HubHudUiHandler::OnEnabled() {
  if (_categoryToDisplay) ActivatePopupOfferButton();
}

void HubHudUiHandler::DisplayPopupOfferButton(const Ref<PopupOfferCategoryController>& category) {
  _categoryToDisplay = category;
  if (IsActiveAndEnabled()) ActivatePopupOfferButton();
}

void HubHudUiHandler::ActivatePopupOfferButton() {
  _popupOfferButton->Owner().SetActive(true);
  _popupOfferButton->Initialize(std::exchange(_categoryToDisplay, {}));
}

void HubHudUiHandler::HidePopupOfferButton() {
  _categoryToDisplay = {};
  _popupOfferButton->Owner().SetActive(false);
}

void ShowOfferInHub(PopupOfferCategoryController& category) {
  if (auto* hud = HubHudUiHandler::InCurrentScene()) hud->DisplayPopupOfferButton(&category);
}
void HideOfferInHub() {
  if (auto* hud = HubHudUiHandler::InCurrentScene()) hud->HidePopupOfferButton();
}

}  // namespace game
