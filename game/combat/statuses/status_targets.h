#pragma once

#include <vector>

#include "game/core/engine_types.h"
#include "game/fighters/fighter_team.h"

namespace game {

class FighterEntity;

// Whom a status reaches wherever they are: everybody in the room that a team fights, in the order of their
// coming.
std::vector<Ref<FighterEntity>> FoesOf(FighterTeam team, const Ref<FighterEntity>& exceptFor = {});

// The nearest of them that can be hurt. There may be none. Crates have no statuses.
Ref<FighterEntity> ClosestFoe(Vec2 position, FighterTeam team, const Ref<FighterEntity>& exceptFor,
                              bool needsStatuses = false);

}  // namespace game
