#include "game/app/shop/store_orders.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <map>
#include <utility>

#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/log.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_catalogue.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/whole_purchase.h"
#include "game/core/collections.h"
#include "game/core/tables/data_tables_manager.h"

namespace game {

using namespace engine;

namespace {

constexpr std::string_view OrderKey = "order ", OwedKey = "owed ";  // where the save has items
constexpr size_t MostGranted = 50;
constexpr double TimeBetweenSaves = 1;

void Tell(const std::string& text) {
  Log::Info(text);
  CrashLog::Note(text);
}
void TellError(const std::string& text) {
  Log::Error(text);
  CrashLog::Note(text);
}

Ref<CashShopItemConfig> ItemOf(const StoreProduct& product) {
  const auto& table = Managers::DataTables->CashShopItems;
  auto item = table.HasKey() ? table->GetByProductId(product.Id) : Ref<CashShopItemConfig>();
  if (!item) Log::Warning("Cash shop item with product ID " + product.Id + " not found");
  return item;
}

// What is about to be replaced by another save gets nothing any more.
bool CanGrant() {
  return Managers::CashShop->IsStateInitialized() &&
         (!Managers::SaveManager || Managers::SaveManager->HasInitializedProgressionObjects);
}

WriteTicket Save() {
  if (!Managers::SaveManager) return {};
  Managers::SaveManager->RenewLastGood();  // what is confirmed never comes again
  return Managers::SaveManager->SaveCurrentProgressionInLocal();
}

}  // namespace

IStore* StoreOrders::Store() { return Services::Exists() ? Services::Current().Store.get() : nullptr; }

// The connection.

void StoreOrders::Connect() {
  if (_isConnected == true || !Store()) return;
  auto& store = *Store();
  Tell("Selected IAP store: " + store.DefaultStoreName() + "\n" +
       fmt::format("Platform: {}\n", SDL_GetPlatform()));
  _isConnected.reset();
  store.ProcessPendingOrdersOnFetch(true);
  if (!std::exchange(_followsStore, true)) {
    store.Connected += {this, &StoreOrders::OnConnected};
    store.ProductsFetched += {this, &StoreOrders::OnProductsFetched};
    store.PurchasesFetched += {this, &StoreOrders::OnPurchasesFetched};
    store.OrderPending += {this, &StoreOrders::OnOrderPending};
    store.Disconnected += {this, &StoreOrders::OnDisconnected};
    store.ProductsFetchFailed += {this, &StoreOrders::OnProductsFetchFailed};
    store.PurchasesFetchFailed += {this, &StoreOrders::OnPurchasesFetchFailed};
    store.PurchaseFailed += {this, &StoreOrders::OnPurchaseFailed};
  }
  store.Connect();
}

void StoreOrders::OnConnected() {
  Log::Info("Successfully connected to the store");
  Store()->FetchProducts(CashShopCatalogue());
}

void StoreOrders::OnProductsFetched() {
  Log::Info("Successfully fetched products");
  _isConnected = true;
  Store()->FetchPurchases();
  _shop.TellUpdated();
}

void StoreOrders::OnDisconnected(const std::string& message) {
  TellError("Cash shop initialization failed with error: " + message);
  _isConnected = false;
  _shop.TellUpdated();
}

void StoreOrders::OnProductsFetchFailed(const std::string& reason, const std::vector<std::string>& ids) {
  Log::Error(
      fmt::format("Products fetch failed with error: {}. Products failed: {}", reason, fmt::join(ids, ", ")));
  CrashLog::Note("Products fetch failed with error: " + reason);
  if (!_isConnected) _isConnected = false;
}

void StoreOrders::OnPurchasesFetchFailed(const std::string& reason, const std::string& message) {
  TellError(fmt::format("Purchases fetch failed with error: {}. Message: {}", reason, message));
  if (!_isConnected) _isConnected = false;
}

// What the store tells.

// The player's for good: a new device, or a save that was lost, gets them back.
void StoreOrders::OnPurchasesFetched(const std::vector<StoreOrder>& orders) {
  std::vector<std::string> ids;
  for (const auto& order : orders)
    for (const auto& product : order.Cart)
      if (order.State == StoreOrder::OrderState::Confirmed && product.Type == ProductType::NonConsumable) {
        ids.push_back(product.Id);
        if (auto item = ItemOf(product)) _toRestore.push_back(item);
      }
  Log::Info(fmt::format("Successfully fetched confirmed purchases: {}.", fmt::join(ids, ", ")));
}

void StoreOrders::OnOrderPending(const StoreOrder& order) {
  auto isSame = [&](const StoreOrder& known) {
    return !order.TransactionId.empty() && known.TransactionId == order.TransactionId;
  };
  if (std::ranges::none_of(_paid, isSame) && std::ranges::none_of(_toConfirm, isSame)) _paid.push_back(order);
}

void StoreOrders::OnPurchaseFailed(const StoreOrder& order, const std::string& reason) {
  auto text = "Purchase failed with error: " + reason;
  bool isDeclined = reason == "UserCancelled";  // by the player, which is his good right
  isDeclined ? CrashLog::Note(text) : TellError(text);
  _shop.OnPaymentFailed(order.Cart.empty() ? Ref<CashShopItemConfig>() : ItemOf(order.Cart.front()));
}

// What becomes of it.

void StoreOrders::Step() {
  if (!CanGrant()) return;
  if (!_toRestore.empty()) Restore();
  if (!_owed.empty()) GrantOwed();
  if (!_paid.empty()) GrantPaid();
  if (!_toConfirm.empty()) Confirm();
}

void StoreOrders::Restore() {
  for (const auto& item : std::exchange(_toRestore, {})) {
    if (_shop.GetItemController(item)->IsSoldOut()) {
      Log::Info("Skipping purchase of non consumable item " + item->Id() +
                " because it is already owned, and this is just a restore check");
      continue;
    }
    {
      WholePurchase whole;
      _shop.GrantPaid(item);
    }
    _shop.EndPurchase(item, true);
  }
}

void StoreOrders::GrantOwed() {
  {
    WholePurchase whole;
    for (const auto& [id, ticks] : std::exchange(_owed, {})) {
      auto item = Managers::DataTables->CashShopItems->GetDataById(id);
      if (!item || (item->IsSoldOutAfterOnePurchase() && _shop.GetItemController(item)->IsSoldOut()))
        continue;
      std::vector<DateTime> dates;
      for (int64_t date : ticks) dates.push_back(DateTime::Clamped(date));
      _shop.GrantPaid(item, dates);
    }
  }
  _shop.TellUpdated();
  Save();
}

void StoreOrders::GrantPaid() {
  for (auto& order : std::exchange(_paid, {}))
    if (IsGranted(order.TransactionId) || Grant(order)) _toConfirm.push_back(std::move(order));
  _save = Save();
}

bool StoreOrders::IsGranted(const std::string& transactionId) const {
  return Contains(_granted, transactionId, [](const auto& order) { return order.first; });
}

// False: a later version of the game may know what was bought.
bool StoreOrders::Grant(const StoreOrder& order) {
  std::vector<Ref<CashShopItemConfig>> bought;
  auto date = GameClock.LocalNow();  // by which the goods are known to be those of this order
  {
    WholePurchase whole;
    for (const auto& product : order.Cart) {
      auto item = ItemOf(product);
      if (!item) continue;
      Log::Info("Processing valid purchase with definition ID : " + product.Id);
      if (_shop.IsBeingPaidFor(*item))
        Guarded(&_shop, "reporting a purchase", [&] {
          Managers::Analytics->OnPurchaseSuccess(product.LocalizedPrice, product.IsoCurrency,
                                                 order.TransactionId, product.StoreId);
        });
      _shop.GrantPaid(item, {date});
      bought.push_back(item);
    }
    if (!bought.empty() && !order.TransactionId.empty())
      _granted.emplace_back(order.TransactionId, date.Ticks());
    if (_granted.size() > MostGranted) _granted.erase(_granted.begin());
  }
  for (const auto& item : bought) _shop.EndPurchase(item, true);
  return !bought.empty();
}

// A scene that is played or a full disk may keep the game from saving for a while.
void StoreOrders::Confirm() {
  if (!_save.IsOver()) return;
  if (_save.HasSucceeded()) {
    for (const auto& order : std::exchange(_toConfirm, {})) Store()->Confirm(order);
  } else if (GameClock.realNow >= _nextSave) {
    _nextSave = GameClock.realNow + TimeBetweenSaves;
    _save = Save();
  }
}

// In the save.

void StoreOrders::Load(const PurchasesDates& saved) {
  _granted.clear();
  _owed.Clear();
  for (const auto& [key, dates] : saved) {
    if (dates.empty()) continue;
    if (key.starts_with(OrderKey)) _granted.emplace_back(key.substr(OrderKey.size()), dates.front());
    if (key.starts_with(OwedKey)) _owed.Set(key.substr(OwedKey.size()), dates);
  }
  // This save may not know of them.
  std::ranges::move(std::exchange(_toConfirm, {}), std::back_inserter(_paid));
  if (_isConnected == true) Store()->FetchPurchases();  // it may lack what is owned for good
}

void StoreOrders::AddTo(PurchasesDates& saved) const {
  for (const auto& [transactionId, date] : _granted) saved[std::string(OrderKey) + transactionId] = {date};
  for (const auto& [item, dates] : _owed) saved[std::string(OwedKey) + item] = dates;
}

void StoreOrders::Owe(const PurchasesDates& givenUp, PurchasesDates& saved) {
  auto timesKnown = [&saved](const std::string& key, int64_t date) {
    const auto* dates = saved.Find(key);
    return dates ? std::ranges::count(*dates, date) : 0;
  };
  // The store may have told both of an order, which then has another date here. Two of the same moment can't
  // be told apart: rather too much than too little.
  auto isAlone = [&givenUp](const auto& dates) {
    return std::ranges::count_if(givenUp, [&](const auto& other) {
             return other.first.starts_with(OrderKey) && other.second == dates;
           }) == 1;
  };
  std::map<int64_t, int64_t> datesHere;
  for (const auto& [key, dates] : givenUp) {
    if (!key.starts_with(OrderKey) || dates.empty()) continue;
    const auto* here = saved.Find(key);
    if (!here || here->empty())
      saved[key] = dates;  // what it brought is owed by item
    else if (here->front() != dates.front() && isAlone(dates))
      datesHere[dates.front()] = here->front();
  }
  for (const auto& [key, dates] : givenUp) {
    if (key.starts_with(OrderKey)) continue;
    auto item = key.starts_with(OwedKey) ? key.substr(OwedKey.size()) : key;
    auto owed = std::string(OwedKey) + item;
    auto timesHere = [&](int64_t date) { return timesKnown(item, date) + timesKnown(owed, date); };
    for (int64_t date : dates) {
      auto here = datesHere.find(date);
      if (here != datesHere.end() && timesHere(here->second) > 0) continue;
      if (std::ranges::count(dates, date) > timesHere(date)) saved[owed].push_back(date);
    }
  }
}

}  // namespace game
