#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/chance/random_picks.h"

namespace game {

template <class T>
struct LootPoolSlot {
  AUTHORED(engine::None, LootProbability, Loot)
  float LootProbability = 100;  // shown as a percentage, drawn as a weight among the others
  T Loot{};
};

// Gives one of its loots by chance.
template <class T>
class LootPool : public engine::Asset {
 public:
  AUTHORED(engine::Asset, lootables)

  const std::vector<LootPoolSlot<T>>& Lootables() const { return lootables; }

  T ComputeLoot(DeterministicRandom* stream = nullptr) const {
    auto probability = [](const auto& slot) { return slot.LootProbability; };
    return RandomElementByWeight(lootables, probability, stream).Loot;
  }

 private:
  std::vector<LootPoolSlot<T>> lootables;
};

}  // namespace game
