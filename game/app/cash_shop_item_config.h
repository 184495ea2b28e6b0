#pragma once

#include "game/core/tables/identified_config.h"

namespace game {

// Something that the shop sells.
class CashShopItemConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig)
};

}  // namespace game
