#pragma once

#include <string>
#include <vector>

#include "game/app/services/store_services.h"

namespace game {

// Everything that the stores know of this game, also what isn't sold any more: who has bought it still owns
// it. Their ids never change.
const std::vector<ProductDefinition>& CashShopCatalogue();
const ProductDefinition* FindInCatalogue(const std::string& productId);  // null: no store knows it

}  // namespace game
