#pragma once

#include "game/combat/skills/skill_core.h"
#include "game/core/tables/data_table.h"

namespace game {

// The skills that a character can fight with. A saved run finds them here again.
class PlayerSkillsDataTable : public DataTable<SkillCore> {};

}  // namespace game
