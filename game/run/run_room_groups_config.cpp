#include "game/run/run_room_groups_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_waves.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"

namespace game {

using namespace engine;
using Tell = FunctionRef<const std::string&>;

REGISTER_TYPE(RunRoomGroupsConfig);

bool RoomDefinition::CanBePicked() const {
  auto isOwned = [](const auto& tracker) {
    return Managers::Progression->Inventory->HasTracker(tracker->Id());
  };
  if (_requiresTracker && !isOwned(_requiredTracker)) return false;
  return !_blockedByTracker || !isOwned(_blockingTracker);
}

bool RoomDefinition::CanHoldMerchant() const {
  auto holds = [](const auto& setups) {
    return std::ranges::any_of(setups, [](auto& setup) { return setup->RoomType() == RoomType::Merchant; });
  };
  if (Type == RoomDefinitionType::Other) return holds(RoomSetups);
  return Type == RoomDefinitionType::RunPool && std::ranges::any_of(_roomSetupRunPools, [&](auto& pool) {
           return holds(pool.RoomSetupRunPool()->PoolEntries);
         });
}

void RoomDefinition::FindMistakes(const Tell& tell) const {
  switch (Type) {
    case RoomDefinitionType::Treasure:
      if (TreasureAmounts < 1) tell("a treasure room needs TreasureAmounts");
      break;
    case RoomDefinitionType::Other:
      if (_otherTypeRewardsAmount < 1 || static_cast<int>(RoomSetups.size()) < _otherTypeRewardsAmount)
        tell("RoomSetups are fewer than _otherTypeRewardsAmount, or none");
      break;
    case RoomDefinitionType::RunPool:
      if (_roomSetupRunPools.empty()) tell("_roomSetupRunPools is empty");
      for (const auto& pool : _roomSetupRunPools)
        if (!pool.RoomSetupRunPool() || pool.MinRewardsAmount() < 1 ||
            pool.MaxRewardsAmount() < pool.MinRewardsAmount())
          tell("a pool needs its _roomSetupRunPool, and a range of rewards from 1 on");
      break;
    default:
      tell("a room can't be of this Type: a merchant's is a room setup of Other or RunPool");
  }
  if (_requiresTracker && !_requiredTracker) tell("_requiredTracker is missing");
  if (_blockedByTracker && !_blockingTracker) tell("_blockingTracker is missing");
}

void RunRoomGroupsConfig::FindMistakes(const Tell& tell) const {
  for (const auto& group : RoomsGroups)
    for (const auto& definition : group.RoomsDefinitions) definition.FindMistakes(tell);
  for (const auto& forced : ForcedEnemyWaves)
    for (const auto& biome : AllAuthored<RunBiomeConfig>())
      if (!forced.EnemyWaves)
        tell("forced enemies need their EnemyWaves");
      else if (forced.EnemyWaves->HighestSpawnId() >= biome->FewestEnemySpawns())
        tell(fmt::format("{} needs a place that rooms of {} don't have", forced.EnemyWaves->AssetName(),
                         biome->AssetName()));
}

}  // namespace game
