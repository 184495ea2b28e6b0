#include "game/core/tables/values_with_ranges_config.h"

#include "game/core/managers.h"
#include "game/progression/progression_manager.h"

namespace game {

int CurrentAdventurerLevel() { return Managers::Progression->AdventurerLevel(); }

}  // namespace game
