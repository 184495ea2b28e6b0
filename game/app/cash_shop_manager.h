#pragma once

#include <functional>

#include "engine/event.h"
#include "game/core/engine_types.h"

namespace game {

class CashShopItemConfig;

// Sells for real money.
class CashShopManager {
 public:
  virtual ~CashShopManager() = default;
  engine::SafeAction<> OnCashShopStateUpdated;  // something was bought, or is offered for the first time

  virtual bool CanMakePurchases() const = 0;  // the store answers
  virtual void RestorePurchasedProducts(bool showsResult) = 0;
  // In whatever way the item is paid for now. The answer may come much later.
  virtual void InitiatePurchase(const Ref<CashShopItemConfig>& item,
                                std::function<void(bool isPurchased)> onPurchaseProcessed) = 0;
};

}  // namespace game
