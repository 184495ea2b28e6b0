#include "game/run/upgrades/run_random_upgrades_config.h"

#include <fmt/format.h>

#include "engine/enum_names.h"
#include "engine/log.h"
#include "game/run/upgrades/run_upgrade_categories.h"

namespace game {

using namespace engine;

void RunRandomUpgradesConfig::LogSequenceElementRaritySimulation() const {
  const auto& rarities = _sequenceElementRewardsRarityConfig;
  if (rarities.empty())
    return Log::Warning(
        "Sequence element rarity simulation could not run because no rarity config is defined.");

  const int pulls = _sequenceElementRaritySimulationPulls;
  const int iterations = _sequenceElementRaritySimulationIterations;
  std::vector<int> counts(rarities.size());
  for (int iteration = 0; iteration < iterations; ++iteration) {
    std::vector<RunRandomUpgradesCategoryController> holders(rarities.begin(), rarities.end());
    std::vector<RunRandomUpgradesCategoryController*> all;
    for (auto& holder : holders) all.push_back(&holder);
    for (int pull = 0; pull < pulls; ++pull) {
      const auto* picked = PickByOdds(all, nullptr);
      UpdateAllOdds(all, picked);
      ++counts[static_cast<size_t>(picked - holders.data())];
    }
  }

  auto text = fmt::format(
      "Sequence element rarity simulation over {} pulls averaged across {} iterations:", pulls, iterations);
  for (size_t i = 0; i < rarities.size(); ++i) {
    double average = static_cast<double>(counts[i]) / iterations;
    text += fmt::format("\n- {}: {:.2f} average pulls ({:.2f}%)", NameOf(rarities[i].Rarity()), average,
                        100 * average / pulls);
  }
  Log::Info(text);
}

}  // namespace game
