/*
 * Prices upgrades that climb in steps of a fixed number of levels, and tells whether the player
 * can afford the next one. The config works out the price and gives none past its last step; the
 * utils hold it against the inventory. Nothing is spent or stored here, so paying and raising the
 * level are up to the caller.
 */
#include "game/pets_and_trees/upgradable_elements.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"

namespace game {

REGISTER_TYPE(StepUpgradesCostConfig);

std::optional<std::vector<ResourcesCostConfig>> StepUpgradesCostConfig::GetLevelUpCost(int step,
                                                                                       int level) const {
  if (step >= StepsAmount()) return {};
  // Summed in 64 bits; only the finished price becomes an int. With a base of 100, ten levels per
  // step and 5, then 8 per level, step 0 costs 105 at level 0 and 150 at level 9, and step 1
  // starts at 100 + 50 + 8 = 158.
  int64_t first = FirstCurrencyBaseLevelUpCost;
  for (int i = 0; i < step; ++i)
    first += int64_t{StepsCostConfig[i].FirstCurrencyBaseLevelUpCost} * LevelsAmountPerStep;
  const auto& own = StepsCostConfig.at(static_cast<size_t>(step));
  first += int64_t{own.FirstCurrencyBaseLevelUpCost} * (level + 1);
  return std::vector<ResourcesCostConfig>{{LevelUpFirstCurrency, Saturated(first)},
                                          {LevelUpSecondCurrency, own.SecondCurrencyLevelUpCost}};
}

std::optional<ResourcesCostConfig> StepUpgradesCostConfig::GetStepUpCost(int step) const {
  if (step >= StepsAmount()) return {};
  return ResourcesCostConfig(StepUpCurrency, StepsCostConfig.at(static_cast<size_t>(step)).StepUpCost);
}

std::pair<int, int> StepUpgradesCostConfig::GetTotalLevelUpCost(int totalLevel) const {
  int64_t first = 0, second = 0;
  // Covers the levels below totalLevel. Step ups aren't in the sum.
  for (int level = 0; level < std::min(totalLevel, TotalLevelsAmount()); ++level) {
    auto cost = *GetLevelUpCost(level);
    first += cost[0].Cost();
    second += cost[1].Cost();
  }
  return {Saturated(first), Saturated(second)};
}

void StepUpgradesCostConfig::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  if (LevelsAmountPerStep < 1) tell("a step needs at least one level");
}

bool StepUpgradesUtils::CanStepUp(const StepUpgradesCostConfig& costs, int step, int level,
                                  const Ref<InventoryItemResourceConfig>& overridingResource) {
  // Only a full step qualifies, while CanLevelUp wants one that isn't, so the two are never true
  // together.
  if (level != costs.LevelsAmountPerStep) return false;
  auto cost = costs.GetStepUpCost(step);
  // A price of zero means that there is no step up, not a free one.
  if (!cost || cost->Cost() <= 0) return false;
  return Managers::Progression->Inventory->HasEnoughCurrency(
      overridingResource ? ResourcesCostConfig(overridingResource, cost->Cost()) : *cost);
}

bool StepUpgradesUtils::CanLevelUp(const StepUpgradesCostConfig& costs, int step, int level) {
  if (level >= costs.LevelsAmountPerStep) return false;
  auto cost = costs.GetLevelUpCost(step, level);
  return cost && Managers::Progression->Inventory->HasEnoughCurrencies(*cost);
}

bool StepUpgradesUtils::CanStarUpOrLevelUp(const StepUpgradesCostConfig& costs, int step, int level,
                                           const Ref<InventoryItemResourceConfig>& overridingResource) {
  // The overriding resource pays for the step up only; levels keep their own two currencies.
  return CanStepUp(costs, step, level, overridingResource) || CanLevelUp(costs, step, level);
}

}  // namespace game
