#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/event.h"

// Who takes the player's money.

namespace game {

enum class ProductType {
  Consumable,    // can be bought again and again
  NonConsumable  // is the player's for good: the store tells it at each start
};

struct ProductDefinition {
  std::string Id;  // in the game's own catalogue
  ProductType Type = ProductType::Consumable;
  std::vector<std::pair<std::string, std::string>> StoreIds;  // by the name of the store
};

struct StoreProduct {
  std::string Id;
  ProductType Type = ProductType::Consumable;
  std::string StoreId;
  double LocalizedPrice = 0;
  std::string LocalizedPriceText;
  std::string IsoCurrency;
};

// Something that was paid for. Until the game confirms it, the store tells of it again.
struct StoreOrder {
  enum class OrderState { Pending, Confirmed };
  OrderState State = OrderState::Pending;
  std::vector<StoreProduct> Cart;
  std::string TransactionId;
};

class IStore {
 public:
  static constexpr auto AppleAppStore = "AppleAppStore", GooglePlay = "GooglePlay";

  virtual ~IStore() = default;
  virtual std::string DefaultStoreName() const = 0;
  virtual std::string Describe() const = 0;  // for the log
  virtual void ProcessPendingOrdersOnFetch(bool isOn) = 0;
  virtual void Connect() = 0;

  virtual void FetchProducts(const std::vector<ProductDefinition>& products) = 0;
  virtual std::optional<StoreProduct> GetProduct(const std::string& id) const = 0;

  virtual void FetchPurchases() = 0;
  virtual void Buy(const std::string& productId) = 0;
  virtual void Confirm(const StoreOrder& order) = 0;
  // What comes back is told like all other purchases. The answer may be left out.
  virtual void RestoreTransactions(std::function<void(bool isOk, const std::string& error)> onOver) = 0;

  engine::SafeAction<> Connected, ProductsFetched;
  engine::SafeAction<const std::vector<StoreOrder>&> PurchasesFetched;
  engine::SafeAction<const StoreOrder&> OrderPending;
  engine::SafeAction<const std::string&> Disconnected;
  engine::SafeAction<const std::string&, const std::vector<std::string>&>
      ProductsFetchFailed;                                                          // why, and which
  engine::SafeAction<const std::string&, const std::string&> PurchasesFetchFailed;  // why, in two ways
  engine::SafeAction<const StoreOrder&, const std::string&> PurchaseFailed;
};

}  // namespace game
