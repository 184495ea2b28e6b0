#pragma once

#include <vector>

#include "game/core/engine_types.h"
#include "game/fighters/fighter_team.h"

namespace game {

class FighterEntity;

// Whom statuses find without looking around: a list made at that moment, in the order of their coming.
std::vector<Ref<FighterEntity>> FoesOfThePlayerExcept(const Ref<FighterEntity>& fighter);

// The nearest of those that the team fights and that can be hurt, wherever they are. There may be none.
Ref<FighterEntity> ClosestFoe(Vec2 position, FighterTeam team, const Ref<FighterEntity>& exceptFor);

}  // namespace game
