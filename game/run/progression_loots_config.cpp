#include "game/run/progression_loots_config.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/fight/fight_rules.h"
#include "game/progression/item_generators.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ProgressionLootsConfig);
REGISTER_TYPE(ProgressionLootsConfigDataTable);

float ProgressionLootAmountConfig::GetAmountPerRun(int level, int rangeStart) const {
  if (!_scalesWithCorruptionLevels) return _baseAmountPerRun;
  return _baseAmountPerRun *
         (_percentIncreasePerCorruptionLevel / 100 * static_cast<float>(level - rangeStart) + 1);
}

namespace {

// What the run gives for it; nothing for the currency of an event while there is no event.
Ref<AInventoryItemConfig> ItemOf(const Ref<AInventoryItemConfig>& listed) {
  auto* generator = dynamic_cast<InventoryItemCurrentEventCurrencyGeneratorConfig*>(listed.Get());
  return generator ? generator->GetCurrentEventCurrency() : listed;
}

}  // namespace

std::vector<Ref<AInventoryItemConfig>> ProgressionLootConfig::ItemsNow() const {
  std::vector<Ref<AInventoryItemConfig>> items;
  for (const auto& listed : _loots)
    if (auto item = ItemOf(listed)) items.push_back(item);
  return items;
}

float ProgressionLootConfig::RewardsAmount(int level) const {
  if (_loots.empty() || !ItemOf(_loots.front())) return 0;
  const auto& range = _lootAmounts.GetValueForRange(level);
  return range.Value().GetAmountPerRun(level, range.Start());
}

int ProgressionLootConfig::AmountPerLoot(int level) const {
  int parts = LootsPerRun(level);
  return parts > 0 ? RoundHalfEven(RewardsAmount(level) / static_cast<float>(parts)) : 0;
}

GeneratedLoots ProgressionLootConfig::GenerateLoots(int level) const {
  GeneratedLoots loots;
  const auto all = ItemsNow();
  if (all.empty()) return loots;
  auto left = all;
  int total = MiscMath::RoundRandomlyWeighted(RewardsAmount(level));
  for (int amount : MiscMath::Split(total, LootsPerRun(level))) {
    if (left.empty()) left = all;
    auto drawn = RandomElement(left, &DeterministicRandom::Generation);
    left.erase(std::ranges::find(left, drawn));
    loots.push_back({drawn, amount});
  }
  return loots;
}

std::vector<GeneratedLoots> ProgressionLootsConfig::GenerateLoots(int level) const {
  std::vector<GeneratedLoots> loots;
  for (const auto& kind : _loots) loots.push_back(kind.GenerateLoots(level));
  return loots;
}

std::optional<GeneratedLoot> ProgressionLootsConfig::TryGetMerchantResource() const {
  int level = FightRules::RewardsAscensionLevel();
  std::vector<std::pair<const MerchantResourcesCategory*, int>> sold;  // with the amount in the whole run
  for (const auto& category : _validMerchantResources) {
    const auto* kind = KindOf(category);
    int amount = kind ? Truncated(std::ceil(kind->RewardsAmount(level))) : 0;
    if (amount > 0) sold.emplace_back(&category, amount);
  }
  if (sold.empty()) return {};

  auto [category, ofRun] = RandomElement(sold, &DeterministicRandom::Generation);
  int amount = RoundHalfEven(static_cast<float>(_merchantResourceAmountPercentOfTotalRun * ofRun) / 100);
  if (amount <= 0) return {};
  return GeneratedLoot{RandomElement(category->Items(), &DeterministicRandom::Generation), amount};
}

const ProgressionLootConfig* ProgressionLootsConfig::KindOf(const MerchantResourcesCategory& category) const {
  auto found = std::ranges::find_if(
      _loots, [&](auto& kind) { return Contains(kind.Loots(), category.Items().at(0)); });
  return found == _loots.end() ? nullptr : &*found;
}

void ProgressionLootsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Id().empty()) tell("it needs an _id");
  for (const auto& kind : _loots)
    if (kind.Loots().empty() || kind.LootsPerRun(std::numeric_limits<int>::max()) < 1)
      tell("a kind of loot needs _loots and _lootAmounts");
  for (const auto& category : _validMerchantResources)
    if (category.Items().empty() || !KindOf(category))
      tell("the first of a merchant's _items isn't among the _loots");
}

}  // namespace game
