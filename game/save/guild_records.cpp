#include "game/save/guild_records.h"

#include <unordered_set>

namespace game {

SerializableAffixesState SerializableAffixesState::Merge(std::span<const SerializableTechTreeState> trees) {
  SerializableAffixesState merged;
  std::unordered_set<std::string_view> seen;
  for (const auto& tree : trees)
    for (const auto& upgrade : tree.PurchasedUpgrades)
      if (seen.insert(upgrade).second) merged.TechTree.PurchasedUpgrades.push_back(upgrade);
  return merged;
}

}  // namespace game
