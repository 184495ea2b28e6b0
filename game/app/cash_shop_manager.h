#pragma once

namespace game {

// Sells for real money.
class CashShopManager {
 public:
  virtual ~CashShopManager() = default;

  virtual bool CanMakePurchases() const = 0;  // the store answers
  virtual void RestorePurchasedProducts(bool showsResult) = 0;
};

}  // namespace game
