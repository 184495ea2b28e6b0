#pragma once

#include <string>
#include <vector>

#include "game/progression/gear_items.h"

// Which of the player's gear a grid shows, and in what order.

namespace game {

namespace BlacksmithUtils {
constexpr int MERGE_AMOUNT_REQUIRED = 3;  // with the one that gets better
bool CanBeFodderFor(const InventoryItemGearController& fodder, const InventoryItemGearController& main);
}  // namespace BlacksmithUtils

enum class GearFilterCriteria {
  IsEquippedByCurrentCharacter = 0,
  IsEquippedByAnyCharacter = 1,
  CanBeEquippedByCurrentCharacter = 2,
  SpecificGear = 3,
  Rarity = 4,
  Slot = 5,
  Set = 6,
  CanBeFodder = 7,
  None = 8
};
enum class GearFilterBehaviour { Hide = 0, Show = 1, None = 2 };

struct GearFilter {
  GearFilterCriteria Criteria;
  GearFilterBehaviour Behaviour;
  std::vector<std::string> CriteriaIds;
};

enum class GearSortingCriteria {
  SpecificGear = 0,
  IsEquippedByCurrentCharacter = 1,
  IsEquippedByAnyCharacter = 2,
  CanBeEquippedByCurrentCharacter = 3,
  Rarity = 4,
  Slot = 5,
  Set = 6,
  UpgradeLevel = 7,
  HasEnoughGearToFuse = 8,
  RarityCanBeFused = 9,
  IsLocked = 10,
  None = 11
};
enum class GearSortingOrder { Ascending = 0, Descending = 1, None = 2 };

struct GearSortingPriority {
  GearSortingCriteria Criteria;
  GearSortingOrder Order;
  int Priority;  // the smallest comes first
  std::vector<std::string> CriteriaIds;
};

// Worn first, then what can be worn, the rarest and best of it, and what belongs together side by side.
std::vector<GearSortingPriority> BaseSortingPriority();

// Each filter works on what the ones before it have left.
std::vector<GearPtr> GetFilteredGear(std::vector<GearPtr> gears, const std::vector<GearFilter>& filters);
std::vector<GearPtr> GetSortedGear(std::vector<GearPtr> gears, std::vector<GearSortingPriority> priorities);

}  // namespace game
