#pragma once

#include "game/core/engine_types.h"

namespace game {

// A page of the shop with packs.
class CashShopPacksTab : public engine::Component {
 public:
  virtual bool HasPurchasablePacks() const = 0;
};

}  // namespace game
