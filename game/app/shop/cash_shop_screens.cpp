#include "game/app/shop/cash_shop_screens.h"

#include <fmt/format.h>

#include <algorithm>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "engine/number_text.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_generators.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/framework/lui_tabs_view.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_slider.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(CashShopUiHandler);
REGISTER_TYPE(CashShopProductUiHandler);
REGISTER_TYPE(CashShopBasicTabUiHandler);
REGISTER_TYPE(CashShopConfirmPurchasePopup);

// The shop.

CashShopUiHandler* CashShopUiHandler::InCurrentScene() {
  const auto& views = Managers::GlobalUi->CurrentSceneController();
  auto* view = views ? views->TryGetView(LuiViewType::CashShop) : nullptr;
  return view ? view->Owner().FindInChildren<CashShopUiHandler>() : nullptr;
}

void CashShopUiHandler::OpenTab(int index) {
  Managers::GlobalUi->ShowSceneView(LuiViewType::CashShop);
  _tabsView->ShowTab(index);
}

void CashShopUiHandler::OnEnabled() {
  if (Managers::CashShop->CanMakePurchases()) return;
  Managers::CashShop->InitializeStore();  // whoever started without a network may have one by now
  StartRoutine(TellThatTillIsStuck());
}

// Its pages come up in this frame, too, and would take the keys from the popup.
Routine CashShopUiHandler::TellThatTillIsStuck() {
  co_await NextFrame();
  Managers::GlobalUi->OpenSimplePopup(_shopUnavailableMessage.Text());
}

void CashShopTab::OnCreated() {
  Managers::CashShop->OnCashShopStateUpdated += {this, &CashShopTab::UpdateIfShown};
}

void CashShopTab::Draw(void (CashShopTab::*draw)()) {
  if (!Owner().IsActive() || std::exchange(_isDrawing, true)) return;
  Guarded(this, "a page of the shop", [&] { (this->*draw)(); });
  _isDrawing = false;
}

void CashShopTab::OnEnabled() {
  RefreshIfShown();
  SelectFirstProduct();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(*this, {this, &CashShopTab::SelectFirstProduct});
}
void CashShopTab::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride({this, &CashShopTab::SelectFirstProduct});
}
void CashShopTab::SelectFirstProduct() {
  if (auto* first = FirstProduct()) first->Select();
}

// A card.

std::string PurchaseLimitText(const CashShopItemController& item, const CashShopItemCostConfig& cost) {
  if (!item.Config->CanOnlyOwnOne() && !cost.HasTimedLimitation()) return "";
  int limit = item.Config->CanOnlyOwnOne() ? 1 : cost.PurchasesPerPeriod();
  return fmt::format("{}/{}", std::max(limit - item.PurchasesDuringCurrentPeriod, 0), limit);
}

void CashShopProductUiHandler::Initialize(const ItemPtr& item, OnProductClick onClick,
                                          CashShopProductDisplayMode mode) {
  _item = item;
  _cost = mode == CashShopProductDisplayMode::ConfirmPurchase
              ? &Managers::CashShop->CostOfPurchase(item->Config)
              : &item->GetCostConfig();
  _onClick = std::move(onClick);
  _isSoldOut = item->IsSoldOut();
  if (_button) _button->SetUsable(true);
  _itemBackground->Sprite = item->Config->BackgroundReference().Load();
  _itemIcon->Sprite = item->Config->Icon();
  ShowName(1);
  ShowBonus();
  SetShown(_soldOutGraphics, _isSoldOut);
  ToggleNotification(item->HasFreePurchaseNotification());
  auto limit = PurchaseLimitText(*item, *_cost);
  SetShown(_purchaseLimitParent, !limit.empty());
  if (_purchaseLimitValue) _purchaseLimitValue->Text = limit;
  ShowPrice(mode);
  if (_isSoldOut && _button) _button->SetUsable(false);  // nobody is led there any more
}

void CashShopProductUiHandler::ToggleNotification(bool isShown) { SetShown(_notificationGraphics, isShown); }

namespace {
// Out of "whistle/whistles". A language with three forms has the second for 2 to 4, 22 to 24 and so on.
std::string FormFor(int64_t amount, const std::string& text) {
  std::vector<std::string> forms;
  std::istringstream parts(text);
  for (std::string form; std::getline(parts, form, '/');) forms.push_back(form);
  if (forms.size() < 3) return amount == 1 ? forms.front() : forms.back();
  int64_t last = amount % 10;
  if (amount % 100 / 10 == 1 || last == 0 || last > 4) return forms[2];
  return forms[last > 1];
}

std::string CountedName(const CashShopItemConfig& item, int64_t amount) {
  auto forms = LocalizedText("Counted", item.Rewards().front().ItemId()).Text();
  if (forms.empty() && amount == 1) return item.Name();  // somebody, not one of many
  return fmt::format("{} {}", amount, forms.empty() ? item.Name() : FormFor(amount, forms));
}
}  // namespace

// What comes in numbers tells them.
void CashShopProductUiHandler::ShowName(int multiplier) {
  const auto& config = *_item->Config;
  _itemName->Text = config.Name();
  SetShown(_generationInfo, false);
  if (config.Rewards().size() != 1) return;
  const auto& reward = config.Rewards().front();
  int64_t amount = int64_t{multiplier} * reward.RewardAmount();
  if (auto* hours = dynamic_cast<InventoryItemIdleRewardsGeneratorConfig*>(reward.RewardItem().Get())) {
    amount *= hours->GetGeneratedItem().second;
    SetShown(_generationInfo, hours->IsIdleRewardsUnlocked());
    auto time = FixedText(hours->HoursOfGeneration() * static_cast<float>(reward.RewardAmount()), 0);
    if (_generationInfo) _generationInfo->Text = config.GenerationText().Text({{"generationTime", time}});
  }
  _itemName->Text = CountedName(config, amount);
}

void CashShopProductUiHandler::ShowBonus() {
  const auto& bonus = _item->GetBonusRewards();
  bool isShown = _item->Config->HasBonusRewards() && !bonus.empty();
  bool isFirst = _item->HasAvailableFirstTimePurchaseBonusRewards();
  SetShown(_firstPurchaseBonusAreaParent, isShown && isFirst);
  SetShown(_bonusAreaParent, isShown && !isFirst);
  const auto& text = isFirst ? _firstPurchaseBonusText : _bonusText;
  if (isShown && text) text->Text = fmt::format("+{}", bonus.front().RewardAmount());
}

void CashShopProductUiHandler::ShowPrice(CashShopProductDisplayMode mode) {
  auto method = _cost->PurchaseMethod();
  auto product = Managers::CashShop->GetStoreProduct(*_item);
  bool isUnavailable =
      method == PurchaseMethod::RealCurrency && (!product || !Managers::CashShop->CanMakePurchases());
  SetShown(_purchaseCurrencyIcon, method == PurchaseMethod::InGameCurrency);
  SetShown(_purchaseCostAmount, method != PurchaseMethod::WatchAd && !isUnavailable);
  SetShown(_unavailableText, isUnavailable);
  SetShown(_adText, method == PurchaseMethod::WatchAd);
  SetShown(_adIcon, false);
  SetShown(_adBlockedIcon, false);
  SetShown(_noAdText, false);
  switch (method) {
    case PurchaseMethod::RealCurrency:
      if (isUnavailable && _button) _button->SetUsable(false);
      return WriteCost(product ? product->LocalizedPriceText : "", false);
    case PurchaseMethod::WatchAd:
      return ShowAdPrice();
    case PurchaseMethod::InGameCurrency: {
      const auto& currency = _cost->PurchaseCurrency();
      if (_purchaseCurrencyIcon) _purchaseCurrencyIcon->Sprite = currency->Icon();
      bool isShort =
          !Managers::Progression->Inventory->HasEnoughCurrency(currency->Id(), _cost->PurchaseCost());
      return WriteCost(GroupedText(_cost->PurchaseCost(), 0),
                       isShort && mode == CashShopProductDisplayMode::ConfirmPurchase);
    }
    default:
      return;
  }
}

void CashShopProductUiHandler::WriteCost(const std::string& cost, bool isTooHigh) {
  if (!_purchaseCostAmount) return;
  if (!_costColor) _costColor = _purchaseCostAmount->Color;
  _purchaseCostAmount->Text = cost;
  _purchaseCostAmount->Color =
      isTooHigh ? Constants::ColorThemes().GetTextColor(TextColorsType::UnavailableRed) : *_costColor;
}

void CashShopProductUiHandler::ShowAdPrice() {
  bool hasAdRemoval = Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval;
  SetShown(_adIcon, !hasAdRemoval);
  SetShown(_adBlockedIcon, hasAdRemoval);
  bool isThere = Managers::Ads->CanAccessAdButton();  // the shop tells when that changes
  SetShown(_noAdText, !isThere && !_isSoldOut);
  if (_button) _button->SetUsable(isThere);
}

void CashShopProductUiHandler::ApplyMultiplier(int multiplier) {
  ShowName(multiplier);
  int64_t cost = int64_t{multiplier} * _cost->PurchaseCost();
  WriteCost(GroupedText(Saturated(cost), 0), false);
}

void CashShopProductUiHandler::OnClick() {
  if (!_isSoldOut && _onClick && !IsViewStillComing(Owner())) _onClick(_item, *_cost);
}

Selectable* CashShopProductUiHandler::Button() const { return _button ? _button->Button() : nullptr; }

// Many cards.

Selectable* CashShopGridUiHandler::FirstProduct() const {
  for (const auto& card : _gridItems)
    if (card->Button()->IsInteractable) return card->Button();
  return _gridItems.empty() ? nullptr : _gridItems.front()->Button();
}

namespace {
void Buy(const std::shared_ptr<CashShopItemController>& item, const CashShopItemCostConfig& shownCost) {
  if (item->Config->HasSpecificDetailsPopup())
    Managers::GlobalUi->InstantiatePopup(item->Config->DetailsPopupReference());
  else
    Managers::CashShop->InitiatePurchase(item->Config, &shownCost);
}
}  // namespace

void CashShopGridUiHandler::Display(const Items& items) {
  std::vector<std::shared_ptr<CashShopItemController>> products;
  for (const auto& item : items)
    if (auto product = Managers::CashShop->GetItemController(item); product->IsDisplayable())
      products.push_back(std::move(product));
  auto cards = UiUtils::EnsureChildrenElementsAmount<CashShopProductUiHandler>(
      *_contentParent, _productPrefabReference, static_cast<int>(products.size()));
  _gridItems.assign(cards.begin(), cards.end());
  for (size_t i = 0; i < cards.size(); ++i)
    cards[i]->Initialize(products[i], &Buy, CashShopProductDisplayMode::CashShopGrid);
  for (const auto& product : products)
    Guarded(this, "what is new in the shop", [&] { product->SetHasBeenSeen(true); });
}

void CashShopBasicTabUiHandler::RefreshGrid() { Display(Items(_itemsToDisplay)); }

void CashShopBasicTabUiHandler::InitializeItemsToDisplay(const Items& items) {
  _itemsToDisplay = items;
  RefreshIfShown();
}

// The question before it is paid.

void CashShopConfirmPurchasePopup::Initialize(const std::shared_ptr<CashShopItemController>& item) {
  _itemToPurchase = item;
  _costConfig = &Managers::CashShop->CostOfPurchase(item->Config);
  _currentPurchaseAmount = 1;
  _productDescription->Initialize(item, {}, CashShopProductDisplayMode::ConfirmPurchase);
  item->SetHasBeenSeen(true);
  int most = MostToPurchase();
  SetShown(_quantitySlider, most > 1);
  if (most > 1) {
    _quantitySlider->Initialize(1, most, "1", std::to_string(most), 0);
    _quantitySlider->OnSliderValueChange += {this, &CashShopConfirmPurchasePopup::OnSliderChanged};
  }
  ShowPrice();
}

int CashShopConfirmPurchasePopup::MostToPurchase() const {
  int most = 1;
  if (_costConfig->CanBePurchasedInBulk() && _costConfig->PurchaseCost() > 0)
    most = std::max(1, Managers::Progression->Inventory->AmountOf(_costConfig->PurchaseCurrency()->Id()) /
                           _costConfig->PurchaseCost());
  if (!_costConfig->HasTimedLimitation()) return most;
  return std::min(most, _costConfig->PurchasesPerPeriod() - _itemToPurchase->PurchasesDuringCurrentPeriod);
}

bool CashShopConfirmPurchasePopup::HasEnoughForOne() const {
  return Managers::Progression->Inventory->HasEnoughCurrency(_costConfig->PurchaseCurrency()->Id(),
                                                             _costConfig->PurchaseCost());
}
bool CashShopConfirmPurchasePopup::LacksCrystals() const {
  return _costConfig->PurchaseMethod() == PurchaseMethod::InGameCurrency &&
         _costConfig->PurchaseCurrency() == _crystals && !HasEnoughForOne() &&
         CashShopUiHandler::InCurrentScene();
}

void CashShopConfirmPurchasePopup::ShowPrice() {
  int64_t price = int64_t{_currentPurchaseAmount} * _costConfig->PurchaseCost();
  _purchaseButton->InitializeContentWithCurrency(_costConfig->PurchaseCurrency()->Id(), Saturated(price),
                                                 HasEnoughForOne() || LacksCrystals(), true);
}

void CashShopConfirmPurchasePopup::OnSliderChanged(int amount) {
  _currentPurchaseAmount = amount;
  _productDescription->ApplyMultiplier(amount);
  ShowPrice();
}

// Only the first press counts, and none that was meant for what lies below.
void CashShopConfirmPurchasePopup::OnPurchase() {
  auto& popup = *Owner().FindInParents<LuiPopup>();
  if (!popup.CanClose()) return;
  if (LacksCrystals())
    return Managers::GlobalUi->OpenYesNoPopup(
        _purchaseCrystalText.Text(),
        [] {
          Managers::GlobalUi->CloseAllPopups();  // also whatever wanted the crystals
          CashShopUiHandler::InCurrentScene()->OpenTab(CashShopUiHandler::CrystalsTab);
        },
        {});
  popup.Close();
  Managers::CashShop->ProcessPurchase(_itemToPurchase->Config, *_costConfig, _currentPurchaseAmount);
}

}  // namespace game
