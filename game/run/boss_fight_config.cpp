#include "game/run/boss_fight_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/floors/fights/fight_room_events.h"
#include "game/progression/item_kinds.h"
#include "game/run/run_biome_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BossFightConfig);
REGISTER_TYPE(BossConfigsByBiome);

void BossFightConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_biome || !_bossFightEvents || !_harderBossFightEvents)
    tell("_biome, _bossFightEvents or _harderBossFightEvents is missing");
  if (_hasBeforeFightFirstTimeCutscene && !_beforeFightFirstTimeCutsceneWatchedTracker)
    tell("_beforeFightFirstTimeCutsceneWatchedTracker is missing");
  for (const auto& fight : {_bossFightEvents, _harderBossFightEvents})
    if (fight && !fight->BossWave) tell(fight->AssetName() + " has no BossWave");

  if (!_biome) return;
  for (const auto& room : _biome->GenericRooms())
    if (room.RoomType() == RoomType::Boss)
      for (const auto& fight : {_bossFightEvents, _harderBossFightEvents})
        if (fight) room.CheckPlaces(fight->HighestSpawnId(), fight->AssetName(), tell);
}

Ref<BossFightConfig> BossConfigsByBiome::GetBossFightConfig(const Ref<RunBiomeConfig>& biome) const {
  auto found =
      std::ranges::find_if(_bossFightConfigs, [&](auto& config) { return *config->Biome() == *biome; });
  return found == _bossFightConfigs.end() ? nullptr : *found;
}

void BossConfigsByBiome::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& biome : AllAuthored<RunBiomeConfig>())
    if (!GetBossFightConfig(biome)) tell("there is no boss for " + biome->AssetName());
}

}  // namespace game
