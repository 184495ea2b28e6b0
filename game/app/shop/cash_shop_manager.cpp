#include "game/app/shop/cash_shop_manager.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/env.h"
#include "game/app/offers/offer_popups.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/whole_purchase.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/live/battle_pass_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/cash_shop_records.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CashShopConfig);
REGISTER_TYPE(CashShopManager);

namespace {

std::string OriginOf(const CashShopItemConfig& item) { return "shop_" + item.AnalyticsName(); }

void TellLater(const std::string& text) {
  Managers::GlobalUi->OpenLateAnswer([text] { Managers::GlobalUi->OpenSimplePopup(text); });
}

std::vector<Ref<CashShopItemConfig>> AllItems() {
  const auto& table = Managers::DataTables->CashShopItems;
  return table.HasKey() ? table->Data() : std::vector<Ref<CashShopItemConfig>>();
}

std::optional<StoreProduct> ProductOf(const CashShopItemCostConfig& cost) {
  auto* store = StoreOrders::Store();
  return store ? store->GetProduct(cost.ProductId()) : std::nullopt;
}

}  // namespace

void CashShopManager::OnCreated() {
  Managers::CashShop = this;
  Managers::Ads->OnAvailabilityUpdated += {this, &CashShopManager::TellUpdated};
}

// What is remembered.

void CashShopManager::Initialize(const SerializableCashShopState* saved) {
  const SerializableCashShopState nothing;
  const auto& state = saved ? *saved : nothing;
  _cashShopItems.Clear();
  for (const auto& item : AllItems()) {
    auto found = std::ranges::find(state.CashShopItems, item->Id(), &SerializableCashShopItemState::ItemId);
    auto* record = found == state.CashShopItems.end() ? nullptr : &*found;
    auto& controller = *_cashShopItems.Set(item->Id(), MakeShared<CashShopItemController>(item, record));
    // What was there already is no news.
    if (saved && !record && item->PushAsPopupWhenUnlocked() && controller.IsAvailableToPurchase())
      controller.HasBeenPushedAsPopup = true;
  }
  _itemPurchasesDates.Clear();
  for (const auto& [id, ticks] : state.PurchasesDates)
    if (_cashShopItems.Contains(id) && !ticks.empty())
      for (int64_t date : ticks) _itemPurchasesDates[id].push_back(DateTime::Clamped(date));
  _popupOffers = std::make_unique<PopupOffersController>(_config->PopupOffers(),
                                                         state.PopupOffers ? &*state.PopupOffers : nullptr);
  ApplyPerks();
  _isStateInitialized = true;
  _orders.Load(state.PurchasesDates);
}

SerializableCashShopState CashShopManager::ToSerializable() const {
  SerializableCashShopState state;
  if (_popupOffers) state.PopupOffers = _popupOffers->ToSerializable();
  for (const auto& [id, item] : _cashShopItems) state.CashShopItems.push_back(item->ToSerializable());
  for (const auto& [id, dates] : _itemPurchasesDates)
    for (auto date : dates) state.PurchasesDates[id].push_back(date.Ticks());
  _orders.AddTo(state.PurchasesDates);
  return state;
}

void CashShopManager::BringPurchases(const PurchasesDates& givenUp) {
  auto known = ToSerializable().PurchasesDates;
  StoreOrders::Owe(givenUp, known);
  _orders.Load(known);
}

// Upgrades are never saved.
void CashShopManager::ApplyPerks() const {
  auto& upgrades = *Managers::Progression->GlobalUpgrades;
  if (HasPremiumMembership()) upgrades.ApplyGlobalUpgrades(_config->PremiumMembershipConfig().Upgrades());
  for (const auto& [id, item] : _cashShopItems)
    if (item->HasActiveRecurringRewards()) upgrades.ApplyGlobalUpgrades(item->Config->RewardsWhileActive());
}

CashShopManager::ItemPtr CashShopManager::GetItemController(const Ref<CashShopItemConfig>& item) {
  if (auto* known = _cashShopItems.Find(item->Id())) return *known;
  return _cashShopItems.Set(item->Id(), MakeShared<CashShopItemController>(item));
}

bool CashShopManager::HasPremiumMembership() const {
  const auto& mechanic = _config->PremiumMembershipConfig().Umc();
  return mechanic && mechanic->IsUnlocked();
}

// Money.

std::optional<StoreProduct> CashShopManager::GetStoreProduct(const CashShopItemController& item) const {
  const auto& cost = item.GetCostConfig();
  return cost.PurchaseMethod() == PurchaseMethod::RealCurrency ? ProductOf(cost) : std::nullopt;
}

std::optional<StoreProduct> CashShopManager::GetStoreProduct(const CashShopItemConfig& item) const {
  auto* cost = item.RealCurrencyCost();
  return cost ? ProductOf(*cost) : std::nullopt;
}

double CashShopManager::PriceOfBought(const std::string& itemId) const {
  const auto& item = *_cashShopItems.At(itemId)->Config;
  if (item.CostConfig().front().PurchaseMethod() != PurchaseMethod::RealCurrency) return 0;
  auto product = GetStoreProduct(item);
  return product ? product->LocalizedPrice : 0;
}

double CashShopManager::GetTotalSpending() const {
  double total = 0;
  for (const auto& [id, dates] : _itemPurchasesDates)
    total += PriceOfBought(id) * static_cast<double>(dates.size());
  return total;
}

double CashShopManager::GetHighestPurchase() const {
  double highest = 0;
  for (const auto& [id, dates] : _itemPurchasesDates) highest = std::max(highest, PriceOfBought(id));
  return highest;
}

// Buying.

// With what he owns the player still has to confirm it, or doesn't.
bool CashShopManager::Purchase::IsUnderWay() const {
  return Cost->PurchaseMethod() != PurchaseMethod::InGameCurrency;
}

bool CashShopManager::IsBeingPaidFor(const CashShopItemConfig& item) const {
  return std::ranges::any_of(_purchases, [&](const Purchase& purchase) {
    return purchase.Item->Id() == item.Id() && purchase.IsUnderWay();
  });
}

const CashShopItemCostConfig& CashShopManager::CostOfPurchase(const Ref<CashShopItemConfig>& item) {
  auto known = std::ranges::find(_purchases, item, &Purchase::Item);
  return known == _purchases.end() ? GetItemController(item)->GetCostConfig() : *known->Cost;
}

void CashShopManager::InitiatePurchase(const Ref<CashShopItemConfig>& item,
                                       const CashShopItemCostConfig* shownCost) {
  Begin({.Item = item, .Cost = shownCost ? shownCost : &GetItemController(item)->GetCostConfig()});
}
void CashShopManager::InitiatePurchase(const Ref<CashShopItemConfig>& item,
                                       Handler<bool> onPurchaseProcessed) {
  Begin({.Item = item,
         .Cost = &GetItemController(item)->GetCostConfig(),
         .OnProcessed = std::move(onPurchaseProcessed)});
}

void CashShopManager::Begin(Purchase purchase) {
  auto item = purchase.Item;
  const auto& cost = *purchase.Cost;
  const auto& tracker = item->AlreadyOwnedTracker();
  auto known = std::ranges::find_if(_purchases, [&](const Purchase& other) {
    return other.Item == item || (tracker && other.Item->AlreadyOwnedTracker() == tracker);
  });
  if (known != _purchases.end()) {
    if (known->IsUnderWay()) return TellThatItIsBeingPaidFor(*known);
    _purchases.erase(known);
  }
  _purchases.push_back(std::move(purchase));
  if (!GetItemController(item)->IsAvailableToPurchase()) return EndPurchase(item, false);
  try {
    AskForPayment(item, cost);
  } catch (const std::exception& error) {
    auto* store = StoreOrders::Store();
    CrashLog::Note("Error when trying to initiate purchase for item : " + cost.ProductId() + "\n" +
                   (store ? store->Describe() : "there is no store"));
    Log::Error(error.what());
    EndPurchase(item, false);
  }
}

void CashShopManager::TellThatItIsBeingPaidFor(const Purchase& purchase) const {
  constexpr double DoubleTap = 1;  // seconds
  if (purchase.Cost->PurchaseMethod() == PurchaseMethod::RealCurrency &&
      GameClock.realNow > purchase.AskedAt + DoubleTap)
    Managers::GlobalUi->OpenSimplePopup(_pendingPaymentLocale.Text());
}

void CashShopManager::AskForPayment(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost) {
  switch (cost.PurchaseMethod()) {
    case PurchaseMethod::RealCurrency:
      if (CanMakePurchases()) return StoreOrders::Store()->Buy(cost.ProductId());
      Managers::GlobalUi->OpenSimplePopup(_failedPaymentLocale.Text());
      return EndPurchase(item, false);
    case PurchaseMethod::InGameCurrency:
      return Managers::GlobalUi->OpenCashShopConfirmPurchasePopup(item);
    case PurchaseMethod::WatchAd:
      return Managers::Ads->ShowRewardedAd(
          cost.AdPlacement(),
          [shop = Ref(this), item, &cost] {
            if (!shop->ProcessPurchase(item, cost, 1)) shop->EndPurchase(item, false);
          },
          [shop = Ref(this), item] { shop->EndPurchase(item, false); });
    default:
      throw ArgumentOutOfRange("purchaseMethod", cost.PurchaseMethod());
  }
}

bool CashShopManager::ProcessPurchase(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost,
                                      int amount) {
  if (amount <= 0 || !GetItemController(item)->IsAvailableToPurchase()) return false;
  auto& inventory = *Managers::Progression->Inventory;
  {
    WholePurchase whole;
    if (cost.PurchaseMethod() == PurchaseMethod::InGameCurrency) {
      ResourcesCostConfig price(cost.PurchaseCurrency(), cost.PurchaseCost());
      if (!inventory.HasEnoughCurrency(price, amount)) return false;
      inventory.UpdateItemAmount(price, amount, true, OriginOf(*item));
    }
    Grant(item, amount);
  }
  EndPurchase(item, true);
  return true;
}

void CashShopManager::GrantPaid(const Ref<CashShopItemConfig>& item, const Dates& dates) {
  std::ranges::copy(dates, std::back_inserter(_itemPurchasesDates[item->Id()]));
  Grant(item, static_cast<int>(dates.size()));
}

// Nothing in here may keep the rest from being given.
void CashShopManager::Grant(const Ref<CashShopItemConfig>& config, int amount) {
  CrashLog::Note("Processing purchase of " + config->AssetName());
  auto& item = *GetItemController(config);
  auto bonus = item.GetBonusRewards();  // the first purchase may have one of its own
  int unpaidDays = item.UnpaidRecurringRewards();
  item.HasBeenPurchased(amount);
  Guarded(this, "granting " + config->AssetName(), [&] {
    if (config->RewardsPopupStyle() == CashShopItemRewardsPopupStyle::RecurringRewardsItem)
      GrantInitialRecurringItemRewards(item, amount, unpaidDays);
    else
      ClaimRewards(*config, bonus, amount);
  });
  Guarded(this, "granting what is hidden in " + config->AssetName(), [&] {
    Managers::Progression->ClaimRewards(config->HiddenRewards(), true, OriginOf(*config), false);
  });
  auto& upgrades = *Managers::Progression->GlobalUpgrades;
  if (HasPremiumMembership() && !upgrades.PremiumPerks.HasAdRemoval)
    upgrades.ApplyGlobalUpgrades(_config->PremiumMembershipConfig().Upgrades());
}

void CashShopManager::ClaimRewards(const CashShopItemConfig& item, const std::vector<RewardConfig>& bonus,
                                   int amount) {
  using Rewards = std::vector<ProgressionManager::Reward>;
  auto add = [amount](Rewards rewards, const std::vector<RewardConfig>& more) {
    for (const auto& reward : more)
      rewards.emplace_back(reward.RewardItem(), Saturated(int64_t{reward.RewardAmount()} * amount));
    return rewards;
  };
  auto claim = [&](const Rewards& rewards, bool showsPopup, bool showsFx) {
    auto obtained = Managers::Progression->GrantRewards(rewards, true, OriginOf(item));
    if (!showsPopup || obtained.empty()) return;
    Managers::GlobalUi->OpenLateAnswer(
        [obtained, showsFx] { Managers::GlobalUi->OpenObtainedItemsPopup(obtained, {}, showsFx, ""); });
  };
  auto rewards = add({}, item.Rewards());
  switch (item.RewardsPopupStyle()) {
    case CashShopItemRewardsPopupStyle::None:
      return claim(add(rewards, bonus), false, false);
    case CashShopItemRewardsPopupStyle::AllRewards:
      return claim(add(rewards, bonus), true, true);
    case CashShopItemRewardsPopupStyle::AllRewardsNoFx:
      return claim(add(rewards, bonus), true, false);
    case CashShopItemRewardsPopupStyle::BonusRewardsOnly:
      claim(rewards, false, false);
      return claim(add({}, bonus), true, true);
    default:
      throw ArgumentOutOfRange("_rewardsPopupStyle", item.RewardsPopupStyle());
  }
}

void CashShopManager::EndPurchase(const Ref<CashShopItemConfig>& item, bool isPurchased) {
  if (auto known = std::ranges::find(_purchases, item, &Purchase::Item); known != _purchases.end()) {
    auto onProcessed = std::move(known->OnProcessed);
    _purchases.erase(known);
    if (onProcessed && !onProcessed->IsDead())
      Guarded(this, "the end of a purchase", [&] { (*onProcessed)(isPurchased); });
  }
  if (!isPurchased) return;
  TellUpdated();
  SaveCurrentProgression();
}

void CashShopManager::TellUpdated() {
  Guarded(this, "news of the shop", [this] { OnCashShopStateUpdated.Invoke(); });
}

// The store answers when it likes.

void CashShopManager::OnPaymentFailed(Ref<CashShopItemConfig> item) {
  TellLater(_failedPaymentLocale.Text());
  for (const auto& purchase : _purchases)  // it may not say of what
    if (!item && purchase.Cost->PurchaseMethod() == PurchaseMethod::RealCurrency) item = purchase.Item;
  if (item) EndPurchase(item, false);
}

void CashShopManager::RestorePurchasedProducts(bool showsResult) {
  if (EnvUtils::IsInEditor()) return;
  auto tell = [showsResult](bool isOk, const std::string& error) {
    if (!showsResult) return;
    CrashLog::Note(isOk ? "Restore purchases succeeded" : "Restore purchases failed: " + error);
    LocalizedText text("Menu_Hub_CashShop",
                       isOk ? "Restore purchases successful" : "Restore purchases failed");
    TellLater(text.Text({{"error", error}}));
  };
  if (CanMakePurchases()) return StoreOrders::Store()->RestoreTransactions(tell);
  InitializeStore();  // the next time it may be there
  tell(false, TextOf(BasicCallToActions::Unavailable));
}

// Today's is in it. What a pack that still ran would have paid comes at once, also where several come along
// together.
void CashShopManager::GrantInitialRecurringItemRewards(CashShopItemController& item, int amount,
                                                       int unpaidDays) {
  auto& inventory = *Managers::Progression->Inventory;
  const auto &first = item.Config->Rewards().front(), &daily = item.Config->RecurringRewards().front();
  int64_t days = unpaidDays + amount + int64_t{amount - 1} * item.RemainingDaysOfActiveRecurringRewards();
  item.UpdateRecurringRewardGrantedTracker();
  inventory.UpdateItemAmount(first.ItemId(),
                             Saturated(int64_t{first.RewardAmount()} * amount + daily.RewardAmount() * days),
                             true, "monthlyPackInitial");
  Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades(item.Config->RewardsWhileActive());
  Managers::GlobalUi->OpenLateAnswer(
      [shop = Ref(this), config = item.Config] { shop->ShowMonthlyPack(config, true); });
}

void CashShopManager::ShowMonthlyPack(const Ref<CashShopItemConfig>& item, bool isNew) {
  Managers::GlobalUi->InstantiatePopup(_monthlyPackPopup)
      .GetInChildren<MonthlyPackRewardPopupUiHandler>()
      .Initialize(GetItemController(item), isNew);
}

// Days and popups.

void CashShopManager::GrantActiveRecurringItemRewards() {
  std::vector<ItemPtr> due;
  for (const auto& [id, item] : _cashShopItems)
    if (item->HasRecurringRewardToGrant()) due.push_back(item);
  for (const auto& item : due) {
    const auto& today = item->Config->RecurringRewards().front();
    item->UpdateRecurringRewardGrantedTracker();
    Managers::Progression->Inventory->UpdateItemAmount(today.ItemId(), today.RewardAmount(), true,
                                                       item->Config->AnalyticsName());
    Managers::GlobalUi->AddPopupOpenerToQueue([shop = Ref(this), config = item->Config] {
      shop->ShowMonthlyPack(config, false);
      Managers::SoundManager->PlayRewardObtainedSound();
    });
  }
  if (!due.empty()) SaveCurrentProgression();
}

void CashShopManager::PushPopupOfferIfAvailable() {
  if (!CanMakePurchases()) return;  // nobody could take it
  for (const auto& [id, item] : _cashShopItems)
    if (item->Config->PushAsPopupWhenUnlocked() && !item->HasBeenPushedAsPopup &&
        item->IsAvailableToPurchase())
      return Managers::GlobalUi->OfferInThisScene([item = item] {
        if (!item->IsAvailableToPurchase()) return;  // any more
        auto& popup = Managers::GlobalUi->InstantiatePopup(item->Config->PopupPrefabReference());
        popup.GetInChildren<ProductPushPopup>().Initialize(item);
        item->HasBeenPushedAsPopup = true;
      });
  const auto& mechanic = _config->RecurringPopupsUmc();
  if (!mechanic || !mechanic->IsUnlocked() ||
      Random::Range(0, 100) >= _config->PercentChancesOfRecurringPopup())
    return;
  if (auto item = DrawRecurringPopup())
    Managers::GlobalUi->OfferInThisScene(
        [item] { Managers::GlobalUi->InstantiatePopup(item->PopupPrefabReference()); });
}

Ref<CashShopItemConfig> CashShopManager::DrawRecurringPopup() const {
  std::vector<Ref<CashShopItemConfig>> candidates;
  const auto& pass = Managers::Progression->CurrentBattlePass;
  if (pass && pass->Config->BattlePassUmc->IsUnlocked() && !pass->HasBoughtPremium())
    candidates.push_back(pass->Config->PremiumCashShopProduct);
  if (!HasPremiumMembership()) candidates.push_back(_config->PremiumMembershipConfig().CashShopItem());
  auto* monthlyPack = _cashShopItems.Find(_config->MonthlyPackItem()->Id());
  if (monthlyPack && !(*monthlyPack)->HasActiveRecurringRewards())
    candidates.push_back((*monthlyPack)->Config);
  return candidates.empty() ? Ref<CashShopItemConfig>()
                            : candidates[Random::Range(0, static_cast<int>(candidates.size()))];
}

void CashShopManager::SetAllProductsAsPushedAsPopup() {
  for (const auto& [id, item] : _cashShopItems) item->HasBeenPushedAsPopup = true;
}

}  // namespace game
