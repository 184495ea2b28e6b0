#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/event.h"
#include "engine/file_writer.h"
#include "game/app/services/store_services.h"
#include "game/core/engine_types.h"
#include "game/save/cash_shop_records.h"

namespace game {

class CashShopItemConfig;
class CashShopManager;

// What the store has sold. It tells of an order until that is confirmed, whenever and however often. The
// goods are given once, and the order is confirmed only after the save on the disk holds them and, beside
// them, its number.
class StoreOrders : public engine::Object {
 public:
  explicit StoreOrders(CashShopManager& shop) : _shop(shop) {}
  static IStore* Store();  // null where there is none

  void Connect();
  std::optional<bool> IsConnected() const { return _isConnected; }  // nothing: not yet

  // The save has the numbers of the newest orders among its dates of purchases.
  void Load(const PurchasesDates& saved);
  // What was paid for in a save that the player gives up for this one, and isn't known here, is owed to him.
  static void Owe(const PurchasesDates& givenUp, PurchasesDates& saved);
  void AddTo(PurchasesDates& saved) const;

  void Step();  // in each frame

 private:
  CashShopManager& _shop;
  std::optional<bool> _isConnected;
  bool _followsStore = false;

  std::vector<Ref<CashShopItemConfig>> _toRestore;
  PurchasesDates _owed;                                   // by item
  std::vector<StoreOrder> _paid;                          // still to be granted
  std::vector<std::pair<std::string, int64_t>> _granted;  // transactions with their dates, oldest first
  std::vector<StoreOrder> _toConfirm;                     // as soon as _save has succeeded
  engine::WriteTicket _save;
  double _nextSave = 0;  // in real time

  void OnConnected();
  void OnProductsFetched();
  void OnPurchasesFetched(const std::vector<StoreOrder>& orders);
  void OnOrderPending(const StoreOrder& order);
  void OnDisconnected(const std::string& message);
  void OnProductsFetchFailed(const std::string& reason, const std::vector<std::string>& ids);
  void OnPurchasesFetchFailed(const std::string& reason, const std::string& message);
  void OnPurchaseFailed(const StoreOrder& order, const std::string& reason);

  void Restore();
  void GrantOwed();
  void GrantPaid();
  bool IsGranted(const std::string& transactionId) const;
  bool Grant(const StoreOrder& order);
  void Confirm();
};

}  // namespace game
