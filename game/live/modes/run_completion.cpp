#include "game/live/modes/run_completion.h"

#include "game/core/managers.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_specific_config.h"

namespace game {

bool WasWonOnce(const RunSpecificConfig& run) {
  const auto& rewards = run.CompletionRewards();
  return !rewards.empty() && Managers::Progression->Inventory->HasTracker(rewards.front().ItemId());
}

void FindMistakesOfCompletion(const RunSpecificConfig& run,
                              const engine::FunctionRef<const std::string&>& tell) {
  const auto& rewards = run.CompletionRewards();
  if (rewards.empty() || !dynamic_cast<const InventoryItemTrackerConfig*>(rewards.front().RewardItem().Get()))
    tell("the first completion reward of " + run.AssetName() + " must be a tracker: it says that it was won");
}

}  // namespace game
