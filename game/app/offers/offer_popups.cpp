#include "game/app/offers/offer_popups.h"

#include <fmt/format.h>

#include <string>
#include <utility>

#include "engine/template.h"
#include "game/app/offers/popup_offers_controller.h"
#include "game/app/shop/cash_shop_item_controller.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/rarity.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/core/time/time_utils.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/live/battle_pass_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PopupOfferOptionUiHandler);
REGISTER_TYPE(LimitedDualOfferPopup);
REGISTER_TYPE(ProductPushPopup);
REGISTER_TYPE(BattlePassPopupOfferUiHandler);
REGISTER_TYPE(PremiumMembershipPopupOfferUiHandler);
REGISTER_TYPE(MonthlyPackPopupOfferUiHandler);
REGISTER_TYPE(MonthlyPackRewardPopupUiHandler);

namespace {
LuiPopup& FrameOf(const Component& content) { return *content.Owner().FindInParents<LuiPopup>(); }

std::string PercentValueOf(const CashShopItemController& product) {
  return fmt::format("{}%", product.GetCostConfig().PercentValue());
}

// They only show what is in it.
void ShowRewards(SceneObject& parent, const AssetRef<SceneObject>& icon,
                 const std::vector<RewardConfig>& rewards) {
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(parent, icon,
                                                                          static_cast<int>(rewards.size()));
  for (size_t i = 0; i < icons.size(); ++i)
    icons[i]->InitializeWithReward(rewards[i], RewardState::Display, [](DescribableItemIcon&) {}, false);
}
}  // namespace

// Two goods, or one.

void PopupOfferOptionUiHandler::Initialize(const CashShopItemPtr& product, OnPurchaseClick onPurchase) {
  _product = product;
  _onPurchase = std::move(onPurchase);
  ShowRewards(*_rewardsParent, _rewardPrefab, product->Config->Rewards());
  _title->Text = product->Config->Name();
  _percentValue->Text = PercentValueOf(*product);
  ShowPrice();
  Managers::CashShop->OnCashShopStateUpdated += {this, &PopupOfferOptionUiHandler::ShowPrice};
}

void PopupOfferOptionUiHandler::ShowPrice() {
  _purchaseButton->InitializeContentForCashShopItem(*_product, _product->IsAvailableToPurchase());
}

void LimitedDualOfferPopup::Initialize(const PopupOfferCategoryController& category,
                                       const PopupOfferConfig& offer) {
  auto& shop = *Managers::CashShop;
  _remainingTime->Text = TimeUtils::ToStringWithShortIndicators(shop.PopupOffers()->RemainingTime(category));
  auto onPurchase = [popup = Ref(this)](auto& product) { popup->OnPurchase(product); };
  _firstOption->Initialize(shop.GetItemController(offer.FirstOptionConfig), onPurchase);
  _secondOption->Initialize(shop.GetItemController(offer.SecondOptionConfig), onPurchase);
}

// The answer may come when the popup is gone.
void LimitedDualOfferPopup::OnPurchase(const CashShopItemPtr& product) {
  auto* shop = Managers::CashShop.Get();
  shop->InitiatePurchase(product->Config, {shop, [popup = Ref(this)](bool isPurchased) {
                                             if (isPurchased && popup) FrameOf(*popup).CloseWhenAllowed();
                                             HideOfferInHub();
                                           }});
}

void ProductPushPopup::Initialize(const CashShopItemPtr& product) {
  _option->Initialize(product, [popup = Ref(this)](auto& bought) { popup->OnPurchase(bought); });
}

void ProductPushPopup::OnPurchase(const CashShopItemPtr& product) {
  Managers::CashShop->InitiatePurchase(product->Config, {this, [this](bool isPurchased) {
                                                           if (isPurchased) FrameOf(*this).CloseWhenAllowed();
                                                         }});
}

// What the game reminds of.

void AFixedPopupOffer::OnCreated() {
  Managers::CashShop->OnCashShopStateUpdated += {this, &AFixedPopupOffer::CloseOnceBought};
  auto product = Managers::CashShop->GetItemController(Product());
  _purchaseButton->InitializeContentForCashShopItem(*product, true);
  if (_packValueText) _packValueText->Text = PercentValueOf(*product);
}

void AFixedPopupOffer::OnPurchase() {
  Managers::CashShop->InitiatePurchase(Product(), {this, &AFixedPopupOffer::OnPurchaseProcessed});
}

void AFixedPopupOffer::OnPurchaseProcessed(bool isPurchased) {
  if (isPurchased) _timeToCelebrate = Celebrate();
}

float AFixedPopupOffer::Celebrate() {
  Managers::Fx->DisplayFullscreenHighlightRarityFx(*_fxParent, _fxParent->Position(),
                                                   RarityBaseEnum::Legendary, true);
  return 2;
}

bool AFixedPopupOffer::IsBought() const {
  return !Managers::CashShop->GetItemController(Product())->IsAvailableToPurchase();
}
bool BattlePassPopupOfferUiHandler::IsBought() const {
  return Managers::Progression->CurrentBattlePass->HasBoughtPremium();
}

// However that was: the answer to an earlier press may have come.
void AFixedPopupOffer::CloseOnceBought() {
  if (!IsBought() || !_purchaseButton->Owner().IsActiveSelf()) return;
  SetShown(_purchaseButton, false);
  StartRoutine(CoroutineUtils::DoAfterDelay([this] { FrameOf(*this).CloseWhenAllowed(); }, _timeToCelebrate));
}

void MonthlyPackTexts::Write(const CashShopItemConfig& monthlyPack) const {
  auto firstAmount = [](const auto& rewards) { return std::to_string(rewards.at(0).RewardAmount()); };
  _instantCrystalsRewardText->Text =
      _instantCrystalsRewardLocalizedString.Text({{"instantCrystals", firstAmount(monthlyPack.Rewards())}});
  _dailyCrystalsRewardText->Text = _dailyCrystalsRewardLocalizedString.Text(
      {{"dailyCrystals", firstAmount(monthlyPack.RecurringRewards())}});
}

void MonthlyPackPopupOfferUiHandler::OnCreated() {
  AFixedPopupOffer::OnCreated();
  _texts.Write(*monthlyPackConfig);
}

void MonthlyPackRewardPopupUiHandler::Initialize(const CashShopItemPtr& monthlyPack,
                                                 bool showsInstantReward) {
  const auto& config = *monthlyPack->Config;
  std::vector<RewardConfig> rewards;
  if (showsInstantReward) rewards.push_back(config.Rewards().at(0));
  rewards.push_back(config.RecurringRewards().at(0));
  ShowRewards(*_rewardsParent, _rewardPrefab, rewards);
  _daysLeft->Text = fmt::format("{} {}", monthlyPack->RemainingDaysOfActiveRecurringRewards(),
                                TextOf(BasicCallToActions::DaysLeft));
  Managers::SoundManager->PlayRewardRaritySound(RarityBaseEnum::Rare);
}

}  // namespace game
