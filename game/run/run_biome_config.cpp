#include "game/run/run_biome_config.h"

#include <algorithm>
#include <limits>

#include "engine/template.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/floors/single_room_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RunBiomeConfig);
REGISTER_TYPE(RunBiomesConfigDataTable);

void RoomsByTypeConfig::CheckPlaces(int highestSpawnId, const std::string& fight,
                                    const FunctionRef<const std::string&>& tell) const {
  for (const auto* layout : {&_singleDoorRoom, &_doubleDoorRoom})
    if (layout->HasKey() && layout->Load()->Get<SingleRoomConfig>().CountEnemySpawns() <= highestSpawnId)
      tell(fmt::format("{} needs a place {}, which {} doesn't have", fight, highestSpawnId, layout->Key()));
}

int RunBiomeConfig::FewestEnemySpawns() const {
  int fewest = std::numeric_limits<int>::max();
  for (const auto& subBiome : _subBiomes)
    for (const auto& room : subBiome.FightRooms())
      if (room.SingleDoorModel().HasKey())
        fewest = std::min(fewest, room.SingleDoorModel().Load()->Get<SingleRoomConfig>().CountEnemySpawns());
  return fewest;
}

void RunBiomeConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_genericRooms.empty()) tell("there are no rooms in it");
  for (const auto& room : _genericRooms)
    if (!room.SingleDoorRoom().HasKey() || !room.DoubleDoorRoom().HasKey())
      tell(fmt::format("its room for {} needs a form with one door and one with two",
                       NameOf(room.RoomType())));
  for (const auto& subBiome : _subBiomes)
    for (const auto& room : subBiome.FightRooms())
      if (!room.SingleDoorModel().HasKey() || !room.DoubleDoorModel().HasKey())
        tell(room.Id() + " needs a form with one door and one with two");
}

Ref<SoundEvent> RunBiomeConfig::GetSubAreaMusic(int subArea) const {
  if (_subBiomeMusics.empty()) return {};
  return _subBiomeMusics[HasSpecificSubareaMusic(subArea) ? subArea : 0];
}

}  // namespace game
