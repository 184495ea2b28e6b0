#include "game/fighters/currency_loot_drop_handler.h"

#include <algorithm>
#include <numeric>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CurrencyLootDropHandler);

void CurrencyLootDropHandler::DropRegisteredLoot() {
  for (const auto& item : _itemsToLoot)
    Managers::Fighters->DropLoot(Owner().Position(), item.ItemId, item.Amount, 150, 200);
}

std::vector<ItemToLoot> SplitRegisteredLoot(const std::vector<ItemToLoot>& itemsToLoot) {
  constexpr int MostDrops = 10;
  std::vector<int> drops(itemsToLoot.size(), 1);
  std::vector<size_t> order(itemsToLoot.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, [&](size_t i) { return itemsToLoot[i].Amount; });
  int spare = MostDrops - static_cast<int>(itemsToLoot.size());
  for (bool hasTaken = true; hasTaken;) {
    hasTaken = false;
    for (size_t i : order)
      if (spare > 0 && drops[i] < itemsToLoot[i].Amount) {
        ++drops[i];
        --spare;
        hasTaken = true;
      }
  }
  std::vector<ItemToLoot> pieces;
  for (size_t i = 0; i < itemsToLoot.size(); ++i)
    for (int amount : MiscMath::Split(itemsToLoot[i].Amount, drops[i]))
      pieces.push_back({itemsToLoot[i].ItemId, amount});
  return pieces;
}

Routine CurrencyLootDropHandler::DropRegisteredLootOverTimeHandler(Done onDropped) {
  auto pieces = SplitRegisteredLoot(_itemsToLoot);
  for (size_t i = 0; i < pieces.size(); ++i) {
    Managers::Fighters->DropLoot(Owner().Position(), pieces[i].ItemId, pieces[i].Amount, 150, 300);
    Managers::SoundManager->PlayLevelUpSound(static_cast<float>(i * 100) / static_cast<float>(pieces.size()));
    co_await Seconds(0.1);
  }
  if (onDropped) onDropped();
}

}  // namespace game
