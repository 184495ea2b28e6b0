#include "game/app/shop/cash_shop_manager.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <utility>

#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/analytics_manager.h"
#include "game/app/env.h"
#include "game/app/offers/offer_popups.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_catalogue.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/battle_pass_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/cash_shop_records.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CashShopConfig);
REGISTER_TYPE(CashShopManager);

namespace {

constexpr std::string_view OrderKey = "order ";  // where the save has dates of purchases by item
constexpr size_t MostGrantedOrders = 50;
constexpr double TimeBetweenSaves = 1;

IStore* Store() { return Services::Exists() ? Services::Current().Store.get() : nullptr; }

void Tell(const std::string& text) {
  Log::Info(text);
  CrashLog::Note(text);
}
void TellError(const std::string& text) {
  Log::Error(text);
  CrashLog::Note(text);
}

WriteTicket Save() {
  return Managers::SaveManager ? Managers::SaveManager->SaveCurrentProgressionInLocal() : WriteTicket();
}

// Between paying and giving nothing is written: the file holds both or neither.
class WholePurchase {
 public:
  WholePurchase() {
    if (Managers::SaveManager) Managers::SaveManager->BlockSaving(SaveBlock::Purchase);
  }
  ~WholePurchase() {
    if (Managers::SaveManager) Managers::SaveManager->AllowSaving(SaveBlock::Purchase);
  }
};

std::string OriginOf(const CashShopItemConfig& item) { return "shop_" + item.AnalyticsName(); }

std::vector<Ref<CashShopItemConfig>> AllItems() {
  const auto& table = Managers::DataTables->CashShopItems;
  return table.HasKey() ? table->Data() : std::vector<Ref<CashShopItemConfig>>();
}

Ref<CashShopItemConfig> ItemOfProduct(const StoreProduct& product) {
  const auto& table = Managers::DataTables->CashShopItems;
  auto item = table.HasKey() ? table->GetByProductId(product.Id) : Ref<CashShopItemConfig>();
  if (!item) Log::Warning("Cash shop item with product ID " + product.Id + " not found");
  return item;
}

}  // namespace

void CashShopManager::OnCreated() { Managers::CashShop = this; }

// What is remembered.

void CashShopManager::Initialize(const SerializableCashShopState* saved) {
  _cashShopItems.Clear();
  _itemPurchasesDates.Clear();
  _grantedOrders.Clear();
  for (const auto& item : AllItems()) {
    const SerializableCashShopItemState* record = nullptr;
    if (saved) {
      auto found =
          std::ranges::find(saved->CashShopItems, item->Id(), &SerializableCashShopItemState::ItemId);
      if (found != saved->CashShopItems.end()) record = &*found;
    }
    auto& controller = *_cashShopItems.Set(item->Id(), MakeShared<CashShopItemController>(item, record));
    // What was there already is no news.
    if (saved && !record && item->PushAsPopupWhenUnlocked() && controller.IsAvailableToPurchase())
      controller.HasBeenPushedAsPopup = true;
  }
  if (saved) RememberPurchases(*saved);
  _popupOffers = std::make_unique<PopupOffersController>(
      _config->PopupOffers(), saved && saved->PopupOffers ? &*saved->PopupOffers : nullptr);
  // This save may not know of them.
  std::ranges::move(std::exchange(_ordersToConfirm, {}), std::back_inserter(_paidOrders));
  ApplyPerks();
  _isStateInitialized = true;
  if (CanMakePurchases()) Store()->FetchPurchases();  // it may lack what is owned for good
}

void CashShopManager::RememberPurchases(const SerializableCashShopState& saved) {
  for (const auto& [id, ticks] : saved.PurchasesDates) {
    if (id.starts_with(OrderKey)) {
      if (!ticks.empty()) _grantedOrders.Set(id.substr(OrderKey.size()), DateTime::Clamped(ticks.front()));
    } else if (_cashShopItems.Contains(id) && !ticks.empty()) {
      auto& dates = _itemPurchasesDates[id];
      for (int64_t date : ticks) dates.push_back(DateTime::Clamped(date));
    }
  }
}

SerializableCashShopState CashShopManager::ToSerializable() const {
  SerializableCashShopState state;
  if (_popupOffers) state.PopupOffers = _popupOffers->ToSerializable();
  for (const auto& [id, item] : _cashShopItems) state.CashShopItems.push_back(item->ToSerializable());
  for (const auto& [id, dates] : _itemPurchasesDates)
    for (auto date : dates) state.PurchasesDates[id].push_back(date.Ticks());
  for (const auto& [id, date] : _grantedOrders)
    state.PurchasesDates[std::string(OrderKey) + id].push_back(date.Ticks());
  return state;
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
  if (cost.PurchaseMethod() != PurchaseMethod::RealCurrency || !Store()) return {};
  return Store()->GetProduct(cost.ProductId());
}

std::optional<StoreProduct> CashShopManager::GetStoreProduct(const CashShopItemConfig& item) const {
  auto* cost = item.RealCurrencyCost();
  return cost && Store() ? Store()->GetProduct(cost->ProductId()) : std::nullopt;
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

// The store.

void CashShopManager::InitializeStore() {
  if (CanMakePurchases() || !Store()) return;
  auto& store = *Store();
  Tell("Selected IAP store: " + store.DefaultStoreName() + "\n" +
       fmt::format("Platform: {}\n", SDL_GetPlatform()));
  _isStoreInitialized.reset();
  store.ProcessPendingOrdersOnFetch(true);
  if (!std::exchange(_followsStore, true)) {
    store.Connected += {this, &CashShopManager::OnConnected};
    store.ProductsFetched += {this, &CashShopManager::OnProductsFetched};
    store.PurchasesFetched += {this, &CashShopManager::OnPurchasesFetched};
    store.OrderPending += {this, &CashShopManager::OnOrderPending};
    store.Disconnected += {this, &CashShopManager::OnDisconnected};
    store.ProductsFetchFailed += {this, &CashShopManager::OnProductsFetchFailed};
    store.PurchasesFetchFailed += {this, &CashShopManager::OnPurchasesFetchFailed};
    store.PurchaseFailed += {this, &CashShopManager::OnPurchaseFailed};
  }
  store.Connect();
}

void CashShopManager::OnConnected() {
  Log::Info("Successfully connected to the store");
  Store()->FetchProducts(CashShopCatalogue());
}

void CashShopManager::OnProductsFetched() {
  Log::Info("Successfully fetched products");
  _isStoreInitialized = true;
  Store()->FetchPurchases();
}

void CashShopManager::OnDisconnected(const std::string& message) {
  TellError("Cash shop initialization failed with error: " + message);
  _isStoreInitialized = false;
}

void CashShopManager::OnProductsFetchFailed(const std::string& reason, const std::vector<std::string>& ids) {
  Log::Error(
      fmt::format("Products fetch failed with error: {}. Products failed: {}", reason, fmt::join(ids, ", ")));
  CrashLog::Note("Products fetch failed with error: " + reason);
  if (!_isStoreInitialized) _isStoreInitialized = false;
}

void CashShopManager::OnPurchasesFetchFailed(const std::string& reason, const std::string& message) {
  TellError(fmt::format("Purchases fetch failed with error: {}. Message: {}", reason, message));
  if (!_isStoreInitialized) _isStoreInitialized = false;
}

void CashShopManager::OnPurchaseFailed(const StoreOrder& order, const std::string& reason) {
  auto text = "Purchase failed with error: " + reason;
  bool isDeclined = reason == "UserCancelled";  // by the player, which is his good right
  isDeclined ? CrashLog::Note(text) : TellError(text);
  Managers::GlobalUi->OpenSimplePopup(_failedPaymentLocale.Text());
  if (order.Cart.empty()) return;
  if (auto item = ItemOfProduct(order.Cart.front())) EndPurchase(item->Id(), false);
}

// What the store has sold.

// The player's for good: a new device, or a save that was lost, gets them back.
void CashShopManager::OnPurchasesFetched(const std::vector<StoreOrder>& orders) {
  std::vector<std::string> ids;
  for (const auto& order : orders)
    for (const auto& product : order.Cart)
      if (order.State == StoreOrder::OrderState::Confirmed && product.Type == ProductType::NonConsumable) {
        ids.push_back(product.Id);
        if (auto item = ItemOfProduct(product)) _itemsToRestore.push_back(item);
      }
  Log::Info(fmt::format("Successfully fetched confirmed purchases: {}.", fmt::join(ids, ", ")));
}

void CashShopManager::OnOrderPending(const StoreOrder& order) {
  auto isSame = [&](const StoreOrder& known) {
    return !order.TransactionId.empty() && known.TransactionId == order.TransactionId;
  };
  if (std::ranges::none_of(_paidOrders, isSame) && std::ranges::none_of(_ordersToConfirm, isSame))
    _paidOrders.push_back(order);
}

// What is about to be replaced by another save gets nothing any more.
bool CashShopManager::CanGrant() const {
  return _isStateInitialized &&
         (!Managers::SaveManager || Managers::SaveManager->HasInitializedProgressionObjects);
}

void CashShopManager::OnUpdate() {
  if (!CanGrant()) return;
  if (!_itemsToRestore.empty()) RestoreItems();
  if (!_paidOrders.empty()) GrantPaidOrders();
  if (!_ordersToConfirm.empty()) ConfirmOrders();
}

void CashShopManager::RestoreItems() {
  for (const auto& item : std::exchange(_itemsToRestore, {})) {
    auto controller = GetItemController(item);
    if (controller->IsSoldOut()) {
      Log::Info("Skipping purchase of non consumable item " + item->Id() +
                " because it is already owned, and this is just a restore check");
      continue;
    }
    {
      WholePurchase whole;
      Grant(*controller, *item->RealCurrencyCost(), 1);
    }
    TellPurchased(item);
  }
}

void CashShopManager::GrantPaidOrders() {
  for (auto& order : std::exchange(_paidOrders, {}))
    if (_grantedOrders.Contains(order.TransactionId) || GrantOrder(order))
      _ordersToConfirm.push_back(std::move(order));
  _ordersSave = Save();
}

// Whatever has become of the goods meanwhile. False: a later version of the game may know what was bought.
bool CashShopManager::GrantOrder(const StoreOrder& order) {
  std::vector<Ref<CashShopItemConfig>> bought;
  {
    WholePurchase whole;
    for (const auto& product : order.Cart) {
      auto item = ItemOfProduct(product);
      if (!item) continue;
      Log::Info("Processing valid purchase with definition ID : " + product.Id);
      if (Contains(_purchasesUnderWay, item->Id()))
        Guarded(this, "reporting a purchase", [&] {
          Managers::Analytics->OnPurchaseSuccess(product.LocalizedPrice, product.IsoCurrency,
                                                 order.TransactionId, product.StoreId);
        });
      Grant(*GetItemController(item), *item->RealCurrencyCost(), 1);
      bought.push_back(item);
    }
    if (!bought.empty()) RememberOrder(order.TransactionId);
  }
  for (const auto& item : bought) TellPurchased(item);
  return !bought.empty();
}

void CashShopManager::RememberOrder(const std::string& transactionId) {
  if (transactionId.empty()) return;
  _grantedOrders.Set(transactionId, GameClock.LocalNow());
  while (_grantedOrders.size() > MostGrantedOrders) {
    auto oldest = std::ranges::min_element(_grantedOrders, {}, [](auto& order) { return order.second; });
    _grantedOrders.Remove(oldest->first);
  }
}

// A scene that is played or a full disk may keep the game from saving for a while.
void CashShopManager::ConfirmOrders() {
  if (!_ordersSave.IsOver()) return;
  if (_ordersSave.HasSucceeded()) {
    for (const auto& order : std::exchange(_ordersToConfirm, {})) Store()->Confirm(order);
  } else if (GameClock.realNow >= _nextOrdersSave) {
    _nextOrdersSave = GameClock.realNow + TimeBetweenSaves;
    _ordersSave = Save();
  }
}

void CashShopManager::RestorePurchasedProducts(bool showsResult) {
  if (EnvUtils::IsInEditor() || !CanMakePurchases()) return;
  if (!showsResult) return Store()->RestoreTransactions({});
  Store()->RestoreTransactions([](bool isOk, const std::string& error) {
    CrashLog::Note(isOk ? "Restore purchases succeeded" : "Restore purchases failed: " + error);
    LocalizedText text("Menu_Hub_CashShop",
                       isOk ? "Restore purchases successful" : "Restore purchases failed");
    Managers::GlobalUi->OpenSimplePopup(text.Text({{"error", error}}));
  });
}

// Buying.

void CashShopManager::InitiatePurchase(const Ref<CashShopItemConfig>& item,
                                       std::optional<Handler<bool>> onPurchaseProcessed) {
  auto controller = GetItemController(item);
  if (Contains(_purchasesUnderWay, item->Id())) {
    constexpr double DoubleTap = 1;  // seconds
    bool isPaid = controller->GetCostConfig().PurchaseMethod() == PurchaseMethod::RealCurrency;
    if (isPaid && GameClock.realNow > _askedForPayment + DoubleTap)
      Managers::GlobalUi->OpenSimplePopup(_pendingPaymentLocale.Text());
    return;
  }
  _onPurchaseProcessed.Remove(item->Id());
  if (onPurchaseProcessed) _onPurchaseProcessed.Set(item->Id(), *onPurchaseProcessed);
  if (!controller->IsAvailableToPurchase()) return EndPurchase(item->Id(), false);
  const auto& cost = controller->GetCostConfig();
  try {
    AskForPayment(item, cost);
  } catch (const std::exception& error) {
    CrashLog::Note("Error when trying to initiate purchase for item : " + cost.ProductId() + "\n" +
                   (Store() ? Store()->Describe() : "there is no store"));
    Log::Error(error.what());
    EndPurchase(item->Id(), false);
  }
}

void CashShopManager::AskForPayment(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost) {
  switch (cost.PurchaseMethod()) {
    case PurchaseMethod::RealCurrency:
      if (!CanMakePurchases()) {
        Managers::GlobalUi->OpenSimplePopup(_failedPaymentLocale.Text());
        return EndPurchase(item->Id(), false);
      }
      _purchasesUnderWay.push_back(item->Id());
      _askedForPayment = GameClock.realNow;
      return Store()->Buy(cost.ProductId());
    case PurchaseMethod::InGameCurrency:
      return Managers::GlobalUi->OpenCashShopConfirmPurchasePopup(item);
    case PurchaseMethod::WatchAd:
      return ShowAd(item, cost);
    default:
      throw ArgumentOutOfRange("purchaseMethod", cost.PurchaseMethod());
  }
}

void CashShopManager::ShowAd(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost) {
  _purchasesUnderWay.push_back(item->Id());
  Managers::Ads->ShowRewardedAd(
      cost.AdPlacement(),
      [shop = Ref(this), item, &cost] {
        if (!shop->ProcessPurchase(item, cost, 1)) shop->EndPurchase(item->Id(), false);
      },
      [shop = Ref(this), item] { shop->EndPurchase(item->Id(), false); });
}

bool CashShopManager::ProcessPurchase(const Ref<CashShopItemConfig>& item, const CashShopItemCostConfig& cost,
                                      int amount) {
  auto controller = GetItemController(item);
  if (amount <= 0 || !controller->IsAvailableToPurchase()) return false;
  auto& inventory = *Managers::Progression->Inventory;
  {
    WholePurchase whole;
    if (cost.PurchaseMethod() == PurchaseMethod::InGameCurrency) {
      ResourcesCostConfig price(cost.PurchaseCurrency(), cost.PurchaseCost());
      if (!inventory.HasEnoughCurrency(price, amount)) return false;
      inventory.UpdateItemAmount(price, amount, true, OriginOf(*item));
    }
    Grant(*controller, cost, amount);
  }
  TellPurchased(item);
  return true;
}

// Nothing in here may keep the rest from being given.
void CashShopManager::Grant(CashShopItemController& item, const CashShopItemCostConfig& cost, int amount) {
  CrashLog::Note("Processing purchase of " + item.Config->AssetName());
  auto bonus = item.GetBonusRewards();  // the first purchase may have one of its own
  item.HasBeenPurchased(amount);
  if (cost.PurchaseMethod() == PurchaseMethod::RealCurrency)
    _itemPurchasesDates[item.Config->Id()].push_back(GameClock.LocalNow());
  Guarded(this, "granting " + item.Config->AssetName(), [&] { ClaimRewards(item, bonus, amount); });
  Guarded(this, "granting what is hidden in " + item.Config->AssetName(), [&] {
    Managers::Progression->ClaimRewards(item.Config->HiddenRewards(), true, OriginOf(*item.Config), false);
  });
  auto& upgrades = *Managers::Progression->GlobalUpgrades;
  if (HasPremiumMembership() && !upgrades.PremiumPerks.HasAdRemoval)
    upgrades.ApplyGlobalUpgrades(_config->PremiumMembershipConfig().Upgrades());
}

void CashShopManager::ClaimRewards(CashShopItemController& item, const std::vector<RewardConfig>& bonus,
                                   int amount) {
  using Rewards = std::vector<ProgressionManager::Reward>;
  auto add = [amount](Rewards rewards, const std::vector<RewardConfig>& more) {
    for (const auto& reward : more)
      rewards.emplace_back(reward.RewardItem(), Saturated(int64_t{reward.RewardAmount()} * amount));
    return rewards;
  };
  auto claim = [&](const Rewards& rewards, bool showsPopup, bool showsFx) {
    Managers::Progression->ClaimRewards(rewards, true, OriginOf(*item.Config), showsPopup, showsFx);
  };
  auto rewards = add({}, item.Config->Rewards());
  switch (item.Config->RewardsPopupStyle()) {
    case CashShopItemRewardsPopupStyle::None:
      return claim(add(rewards, bonus), false, false);
    case CashShopItemRewardsPopupStyle::AllRewards:
      return claim(add(rewards, bonus), true, true);
    case CashShopItemRewardsPopupStyle::AllRewardsNoFx:
      return claim(add(rewards, bonus), true, false);
    case CashShopItemRewardsPopupStyle::BonusRewardsOnly:
      claim(rewards, false, false);
      return claim(add({}, bonus), true, true);
    case CashShopItemRewardsPopupStyle::RecurringRewardsItem:
      return GrantInitialRecurringItemRewards(item);
  }
  throw ArgumentOutOfRange("_rewardsPopupStyle", item.Config->RewardsPopupStyle());
}

void CashShopManager::EndPurchase(const std::string& itemId, bool isPurchased) {
  std::erase(_purchasesUnderWay, itemId);
  auto* waiting = _onPurchaseProcessed.Find(itemId);
  if (!waiting) return;
  auto onPurchaseProcessed = *waiting;
  _onPurchaseProcessed.Remove(itemId);
  if (!onPurchaseProcessed.IsDead())
    Guarded(this, "the end of a purchase", [&] { onPurchaseProcessed(isPurchased); });
}

void CashShopManager::TellPurchased(const Ref<CashShopItemConfig>& item) {
  EndPurchase(item->Id(), true);
  Guarded(this, "telling of a purchase", [this] { OnCashShopStateUpdated.Invoke(); });
  Save();
}

// Days and popups.

// Today's is in it.
void CashShopManager::GrantInitialRecurringItemRewards(CashShopItemController& item) {
  auto& inventory = *Managers::Progression->Inventory;
  const auto &first = item.Config->Rewards().front(), &daily = item.Config->RecurringRewards().front();
  item.UpdateRecurringRewardGrantedTracker();
  inventory.UpdateItemAmount(first.ItemId(), Saturated(int64_t{first.RewardAmount()} + daily.RewardAmount()),
                             true, "monthlyPackInitial");
  Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades(item.Config->RewardsWhileActive());
  Managers::GlobalUi->InstantiatePopup(_monthlyPackPopup)
      .GetInChildren<MonthlyPackRewardPopupUiHandler>()
      .Initialize(GetItemController(item.Config), true);
}

namespace {

// One of those that wait for each other.
template <class Initialize>
void QueuePopup(const AssetRef<SceneObject>& popup, Initialize initialize) {
  Managers::GlobalUi->AddPopupOpenerToQueue([popup, initialize] {
    auto& ui = *Managers::GlobalUi;
    auto& opened = ui.InstantiatePopup(popup);
    opened.Get<LuiPopup>().OnPopupClosedCallback += {&ui, &GlobalUiManager::OpenNextPopupInQueue};
    initialize(opened);
  });
}

}  // namespace

void CashShopManager::GrantActiveRecurringItemRewards() {
  std::vector<ItemPtr> due;
  for (const auto& [id, item] : _cashShopItems)
    if (item->HasRecurringRewardToGrant()) due.push_back(item);
  for (const auto& item : due) {
    const auto& today = item->Config->RecurringRewards().front();
    item->UpdateRecurringRewardGrantedTracker();
    Managers::Progression->Inventory->UpdateItemAmount(today.ItemId(), today.RewardAmount(), true,
                                                       item->Config->AnalyticsName());
    QueuePopup(_monthlyPackPopup, [item](SceneObject& popup) {
      popup.GetInChildren<MonthlyPackRewardPopupUiHandler>().Initialize(item, false);
      Managers::SoundManager->PlayRewardObtainedSound();
    });
  }
  if (!due.empty()) Save();
}

void CashShopManager::PushPopupOfferIfAvailable() {
  for (const auto& [id, item] : _cashShopItems)
    if (item->Config->PushAsPopupWhenUnlocked() && !item->HasBeenPushedAsPopup &&
        item->IsAvailableToPurchase())
      return QueuePopup(item->Config->PopupPrefabReference(), [item = item](SceneObject& popup) {
        popup.GetInChildren<ProductPushPopup>().Initialize(item);
        item->HasBeenPushedAsPopup = true;
      });
  const auto& mechanic = _config->RecurringPopupsUmc();
  if (!mechanic || !mechanic->IsUnlocked() ||
      Random::Range(0, 100) >= _config->PercentChancesOfRecurringPopup())
    return;
  if (auto item = DrawRecurringPopup()) QueuePopup(item->PopupPrefabReference(), [](SceneObject&) {});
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
