#include "game/app/cash_shop_manager.h"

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
#include "game/app/cash_shop_catalogue.h"
#include "game/app/env.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/save/save_manager.h"
#include "game/ui/framework/global_ui_manager.h"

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

std::vector<Ref<CashShopItemConfig>> AllItems() {
  const auto& table = Managers::DataTables->CashShopItems;
  return table.HasKey() ? table->Data() : std::vector<Ref<CashShopItemConfig>>();
}

}  // namespace

void CashShopManager::OnCreated() { Managers::CashShop = this; }

// ---- What is remembered ----

void CashShopManager::Initialize(const SerializableCashShopState* saved) {
  _cashShopItems.Clear();
  _itemPurchasesDates.Clear();
  _grantedOrders.Clear();
  for (const auto& item : AllItems()) {
    const SerializableCashShopItemState* record = nullptr;
    if (saved) {
      auto found = std::ranges::find(saved->CashShopItems, item->Id(), &SerializableCashShopItemState::ItemId);
      if (found != saved->CashShopItems.end()) record = &*found;
    }
    auto& controller = *_cashShopItems.Set(item->Id(), MakeShared<CashShopItemController>(item, record));
    // What was there already is no news.
    if (saved && !record && item->PushAsPopupWhenUnlocked() && controller.IsAvailableToPurchase())
      controller.HasBeenPushedAsPopup = true;
  }
  if (saved) RestorePurchases(*saved);
  _popupOffers = saved ? saved->PopupOffers : std::nullopt;
  for (auto& paid : _paidOrders) paid.IsGranted = false;  // this save may not know of it
  ApplyPerks();
  _isStateInitialized = true;
}

void CashShopManager::RestorePurchases(const SerializableCashShopState& saved) {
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
  SerializableCashShopState state{.PopupOffers = _popupOffers};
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

// ---- Money ----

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

// ---- The store ----

void CashShopManager::InitializeStore() {
  if (CanMakePurchases() || !Store()) return;
  auto& store = *Store();
  Tell("Selected IAP store: " + store.DefaultStoreName() + "\n" + fmt::format("Platform: {}\n", SDL_GetPlatform()));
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
  Log::Error(fmt::format("Products fetch failed with error: {}. Products failed: {}", reason, fmt::join(ids, ", ")));
  CrashLog::Note("Products fetch failed with error: " + reason);
  if (!_isStoreInitialized) _isStoreInitialized = false;
}

void CashShopManager::OnPurchasesFetchFailed(const std::string& reason, const std::string& message) {
  TellError(fmt::format("Purchases fetch failed with error: {}. Message: {}", reason, message));
  if (!_isStoreInitialized) _isStoreInitialized = false;
}

void CashShopManager::OnPurchaseFailed(const StoreOrder& order, const std::string& reason) {
  TellError("Purchase failed with error: " + reason);
  Managers::GlobalUi->OpenSimplePopup(_failedPaymentLocale.Text());
  if (order.Cart.empty()) return;
  if (auto item = ItemOfProduct(order.Cart.front())) EndPurchase(item->Id(), false);
}

// ---- What the store has sold ----

Ref<CashShopItemConfig> CashShopManager::ItemOfProduct(const StoreProduct& product) const {
  const auto& table = Managers::DataTables->CashShopItems;
  auto item = table.HasKey() ? table->GetByProductId(product.Id) : Ref<CashShopItemConfig>();
  if (!item) Log::Warning("Cash shop item with product ID " + product.Id + " not found");
  return item;
}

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
  auto isSame = [&](const PaidOrder& paid) { return paid.Order.TransactionId == order.TransactionId; };
  if (!order.TransactionId.empty() && std::ranges::any_of(_paidOrders, isSame)) return;
  _paidOrders.push_back({order});
}

// A save that is about to be replaced gets nothing any more.
bool CashShopManager::CanGrant() const {
  return _isStateInitialized && (!Managers::SaveManager || Managers::SaveManager->HasInitializedProgressionObjects);
}

void CashShopManager::OnUpdate() {
  if (!CanGrant()) return;
  if (!_itemsToRestore.empty()) RestoreItems();
  if (!_paidOrders.empty()) {
    GrantPaidOrders();
    ConfirmGrantedOrders();
  }
}

void CashShopManager::RestoreItems() {
  for (const auto& item : std::exchange(_itemsToRestore, {}))
    Guarded(this, "restoring " + item->AssetName(), [&] {
      auto controller = GetItemController(item);
      if (controller->IsSoldOut())
        return Log::Info("Skipping purchase of non consumable item " + item->Id() +
                         " because it is already owned, and this is just a restore check");
      Grant(*controller, *item->RealCurrencyCost(), 1);
    });
}

void CashShopManager::GrantPaidOrders() {
  bool isAnyGranted = false;
  for (size_t i = 0; i < _paidOrders.size(); ++i) {  // what is granted may lead to the next order
    if (std::exchange(_paidOrders[i].IsGranted, true)) continue;
    isAnyGranted = true;
    auto order = _paidOrders[i].Order;
    if (!_grantedOrders.Contains(order.TransactionId)) GrantOrder(order);
  }
  if (isAnyGranted) SaveGrantedOrders();
}

void CashShopManager::GrantOrder(const StoreOrder& order) {
  std::vector<std::pair<Ref<CashShopItemConfig>, StoreProduct>> bought;
  for (const auto& product : order.Cart)
    if (auto item = ItemOfProduct(product)) bought.emplace_back(item, product);

  for (const auto& [item, product] : bought)
    Guarded(this, "granting " + item->AssetName(), [&, &item = item, &product = product] {
      Log::Info("Processing valid purchase with definition ID : " + product.Id);
      if (std::ranges::count(_purchasesUnderWay, item->Id()) && Managers::Analytics)
        Managers::Analytics->OnPurchaseSuccess(product.LocalizedPrice, product.IsoCurrency, order.TransactionId, product.StoreId);
      Grant(*GetItemController(item), *item->RealCurrencyCost(), 1);
    });
}

}  // namespace game
