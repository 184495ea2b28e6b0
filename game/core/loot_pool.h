#pragma once

#include <vector>

#include "engine/fields.h"
#include "game/core/random_picks.h"

namespace game {

template <class T>
struct LootPoolSlot {
  AUTHORED(engine::None, LootProbability, Loot)
  float LootProbability =
      100;  // screens show it as a percentage; the draw only compares it with the other slots
  T Loot{};
};

// Gives one of its loots by chance.
template <class T>
class LootPool {
 public:
  AUTHORED(engine::None, lootables)

  const std::vector<LootPoolSlot<T>>& Lootables() const { return lootables; }

  T ComputeLoot(DeterministicRandom* stream = nullptr) const {
    return RandomElementByWeight(
               lootables, [](const auto& slot) { return slot.LootProbability; }, stream)
        .Loot;
  }

 private:
  std::vector<LootPoolSlot<T>> lootables;
};

}  // namespace game
