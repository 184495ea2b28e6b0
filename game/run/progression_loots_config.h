#pragma once

#include <optional>
#include <vector>

#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/core/tables/values_with_ranges_config.h"
#include "game/progression/inventory_item_config.h"

// What a run brings home for good. It grows with the level of the run.

namespace game {

struct GeneratedLoot {
  Ref<AInventoryItemConfig> Item;
  int Amount = 0;
};
using GeneratedLoots = std::vector<GeneratedLoot>;

class ProgressionLootAmountConfig {
 public:
  AUTHORED(engine::None, _lootsPerRun, _baseAmountPerRun, _scalesWithCorruptionLevels,
           _percentIncreasePerCorruptionLevel)
  int LootsPerRun() const { return _lootsPerRun; }
  float GetAmountPerRun(int level, int rangeStart) const;

 private:
  int _lootsPerRun = 0;  // into so many parts
  float _baseAmountPerRun = 0;
  bool _scalesWithCorruptionLevels = false;
  float _percentIncreasePerCorruptionLevel = 0;  // of the base, above the start of the range
};

// One kind of loot. All that it lists counts alike.
class ProgressionLootConfig {
 public:
  AUTHORED(engine::None, _loots, _lootAmounts)
  const std::vector<Ref<AInventoryItemConfig>>& Loots() const { return _loots; }

  // For a whole run.
  float RewardsAmount(int level) const;
  int LootsPerRun(int level) const { return _lootAmounts.GetValueForRange(level).Value().LootsPerRun(); }
  int AmountPerLoot(int level) const;
  GeneratedLoots GenerateLoots(int level) const;  // some may hold nothing

 private:
  std::vector<Ref<AInventoryItemConfig>> _loots;
  ValuesWithRangesConfig<ProgressionLootAmountConfig> _lootAmounts;

  std::vector<Ref<AInventoryItemConfig>> ItemsNow() const;
};

class MerchantResourcesCategory {
 public:
  AUTHORED(engine::None, _items)
  const std::vector<Ref<AInventoryItemConfig>>& Items() const { return _items; }

 private:
  std::vector<Ref<AInventoryItemConfig>> _items;  // the first tells how much of any of them
};

class ProgressionLootsConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, _loots, _treasureChestLootPercent, _victoryLootsPercent, _validMerchantResources,
           _merchantResourceAmountPercentOfTotalRun)
  const std::vector<ProgressionLootConfig>& Loots() const { return _loots; }
  int TreasureChestLootPercent() const { return _treasureChestLootPercent; }  // on top of all others
  int VictoryLootsPercent() const { return _victoryLootsPercent; }

  std::vector<GeneratedLoots> GenerateLoots(int level) const;  // one list for each kind
  std::optional<GeneratedLoot> TryGetMerchantResource() const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<ProgressionLootConfig> _loots;
  int _treasureChestLootPercent = 0, _victoryLootsPercent = 0;
  std::vector<MerchantResourcesCategory> _validMerchantResources;
  int _merchantResourceAmountPercentOfTotalRun = 0;

  const ProgressionLootConfig* KindOf(const MerchantResourcesCategory& category) const;  // null for none
};

class ProgressionLootsConfigDataTable : public CompleteDataTable<ProgressionLootsConfig> {};

}  // namespace game
