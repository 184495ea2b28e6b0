#include "game/combat/skills/player_skills_data_table.h"

#include "engine/template.h"

namespace game {

REGISTER_TYPE(PlayerSkillsDataTable);

}  // namespace game
