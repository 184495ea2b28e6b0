#include "game/ui/items/gear_list.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <numeric>
#include <string_view>

#include "engine/errors.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/terms/rarity.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

namespace {
// The order of places and sets follows from it, and has to be the same on every device.
int32_t HashOf(std::string_view text) {
  uint32_t hash = 2166136261u;
  for (char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
  return static_cast<int32_t>(hash);
}

// Asked once for each piece, so it has to be quick.
class GearGroup {
 public:
  explicit GearGroup(const std::vector<GearPtr>& gears) {
    for (const auto& gear : gears) _gears.push_back(gear.get());
    std::ranges::sort(_gears, std::less<>());
  }
  bool Has(const InventoryItemGearController& gear) const {
    return std::ranges::binary_search(_gears, &gear, std::less<>());
  }

 private:
  std::vector<const InventoryItemGearController*> _gears;
};

bool CanBeWorn(const InventoryItemGearController& gear) {
  return Contains(Managers::Progression->Guild->CurrentCharacter()->Config->AvailableGearSlots, gear.Slot());
}

using Condition = std::function<bool(const InventoryItemGearController&)>;
Condition WornBy(bool onlyByCurrentCharacter) {
  return [worn = GearGroup(Managers::Progression->Gear->GetEquippedGear(onlyByCurrentCharacter))](
             auto& gear) { return worn.Has(gear); };
}

Condition ConditionOf(const GearFilter& filter) {
  const auto& ids = filter.CriteriaIds;
  switch (filter.Criteria) {
    case GearFilterCriteria::IsEquippedByCurrentCharacter:
      return WornBy(true);
    case GearFilterCriteria::IsEquippedByAnyCharacter:
      return WornBy(false);
    case GearFilterCriteria::CanBeEquippedByCurrentCharacter:
      return CanBeWorn;
    case GearFilterCriteria::SpecificGear:
      return [&ids](auto& gear) { return Contains(ids, gear.InstanceId); };
    case GearFilterCriteria::Rarity:
      return [&ids](auto& gear) { return Contains(ids, gear.GearRarity()->Id()); };
    case GearFilterCriteria::Slot:
      return [&ids](auto& gear) { return Contains(ids, gear.Slot()->Id()); };
    case GearFilterCriteria::Set:
      return [&ids](auto& gear) { return Contains(ids, SetIdOf(gear)); };
    case GearFilterCriteria::CanBeFodder: {
      const auto* main = ids.empty() ? nullptr : Managers::Progression->Gear->Gears.Find(ids.front());
      if (!main) throw ArgumentInvalid("gear that is merged has to be owned");
      return [main = *main](auto& gear) { return BlacksmithUtils::CanBeFodderFor(gear, *main); };
    }
    case GearFilterCriteria::None:
      return [](auto&) { return false; };
  }
  throw ArgumentOutOfRange("filter.Criteria", filter.Criteria);
}

std::function<int32_t(const InventoryItemGearController&)> KeyOf(const GearSortingPriority& priority) {
  switch (priority.Criteria) {
    case GearSortingCriteria::SpecificGear:
      return [&ids = priority.CriteriaIds](auto& gear) { return Contains(ids, gear.InstanceId); };
    case GearSortingCriteria::IsEquippedByCurrentCharacter:
      return WornBy(true);
    case GearSortingCriteria::IsEquippedByAnyCharacter:
      return WornBy(false);
    case GearSortingCriteria::CanBeEquippedByCurrentCharacter:
      return CanBeWorn;
    case GearSortingCriteria::Rarity:
      return [](auto& gear) { return OrderOf(gear.Rarity()); };
    case GearSortingCriteria::Slot:
      return [](auto& gear) { return HashOf(gear.Slot()->Id()); };
    case GearSortingCriteria::Set:
      return [](auto& gear) { return HashOf(SetIdOf(gear)); };
    case GearSortingCriteria::UpgradeLevel:
      return [](auto& gear) { return gear.CurrentLevel(); };
    case GearSortingCriteria::HasEnoughGearToFuse:
      return [alike = GearGroup(Managers::Progression->Gear->MergeableGears())](auto& gear) {
        return alike.Has(gear);
      };
    case GearSortingCriteria::RarityCanBeFused:
      return [](auto& gear) { return static_cast<bool>(gear.GearRarity()->MergeRarityResult); };
    case GearSortingCriteria::IsLocked:
      return [](auto& gear) { return gear.IsLocked(); };
    case GearSortingCriteria::None:
      return [](auto&) { return 0; };
  }
  throw ArgumentOutOfRange("priority.Criteria", priority.Criteria);
}
}  // namespace

// Models without a set are alike in this.
bool BlacksmithUtils::CanBeFodderFor(const InventoryItemGearController& fodder,
                                     const InventoryItemGearController& main) {
  return !(fodder == main) && fodder.Slot() == main.Slot() && fodder.GearRarity() == main.GearRarity() &&
         fodder.Set() == main.Set();
}

std::vector<GearSortingPriority> BaseSortingPriority() {
  constexpr int Priority = 10;
  std::vector<GearSortingPriority> priorities;
  for (auto criteria :
       {GearSortingCriteria::IsEquippedByCurrentCharacter,
        GearSortingCriteria::CanBeEquippedByCurrentCharacter, GearSortingCriteria::Rarity,
        GearSortingCriteria::UpgradeLevel, GearSortingCriteria::Slot, GearSortingCriteria::Set})
    priorities.push_back({criteria, GearSortingOrder::Descending, Priority, {}});
  return priorities;
}

std::vector<GearPtr> GetFilteredGear(std::vector<GearPtr> gears, const std::vector<GearFilter>& filters) {
  for (const auto& filter : filters) {
    if (filter.Behaviour == GearFilterBehaviour::None) continue;
    auto matches = ConditionOf(filter);
    bool hides = filter.Behaviour == GearFilterBehaviour::Hide;
    std::erase_if(gears, [&](const GearPtr& gear) { return matches(*gear) == hides; });
  }
  return gears;
}

std::vector<GearPtr> GetSortedGear(std::vector<GearPtr> gears, std::vector<GearSortingPriority> priorities) {
  std::erase_if(priorities, [](auto& priority) { return priority.Order == GearSortingOrder::None; });
  std::ranges::stable_sort(priorities, {}, &GearSortingPriority::Priority);
  if (priorities.empty()) return gears;

  // All keys of one piece lie together.
  size_t count = priorities.size();
  std::vector<int64_t> keys(gears.size() * count);
  for (size_t i = 0; i < count; ++i) {
    auto keyOf = KeyOf(priorities[i]);
    int64_t sign = priorities[i].Order == GearSortingOrder::Descending ? -1 : 1;
    for (size_t piece = 0; piece < gears.size(); ++piece)
      keys[piece * count + i] = sign * keyOf(*gears[piece]);
  }
  std::vector<size_t> order(gears.size());
  std::iota(order.begin(), order.end(), size_t{0});
  std::ranges::stable_sort(order, [&](size_t a, size_t b) {
    const auto *first = &keys[a * count], *second = &keys[b * count];
    return std::lexicographical_compare(first, first + count, second, second + count);
  });
  std::vector<GearPtr> sorted;
  sorted.reserve(gears.size());
  for (size_t piece : order) sorted.push_back(std::move(gears[piece]));
  return sorted;
}

}  // namespace game
