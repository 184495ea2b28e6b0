#pragma once

#include <string>

#include "game/progression/rewards.h"

namespace game {

// Something that the shop sells, at its present price.
class CashShopItemController {
 public:
  virtual ~CashShopItemController() = default;

  virtual PurchaseMethod Method() const = 0;
  virtual std::string PurchaseCurrencyId() const = 0;  // when it is bought with something owned
  virtual int PurchaseCost() const = 0;
  virtual std::string GetPurchaseCostString() const = 0;
};

}  // namespace game
