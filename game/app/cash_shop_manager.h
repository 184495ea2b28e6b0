#pragma once

namespace game {

// Sells for real money.
class CashShopManager {
 public:
  virtual ~CashShopManager() = default;

  virtual void RestorePurchasedProducts(bool showsResult) = 0;
};

}  // namespace game
