#pragma once

#include "game/save/bytes.h"

namespace game {

struct SerializableLoadoutState {
  std::string Id;
  std::string Name;
  std::vector<std::string> GearIds;       // instance ids
  std::vector<std::string> BattlePetIds;  // one for each slot; empty for an empty slot
  SAVED(Id, Name, GearIds, BattlePetIds)
};

struct SerializableLoadoutsState {
  std::vector<SerializableLoadoutState> Loadouts;
  SAVED(Loadouts)
};

}  // namespace game
