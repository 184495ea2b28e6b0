#include "game/pets_and_trees/pet_skin_config.h"

#include "engine/template.h"
#include "game/fighters/pet_entity.h"
#include "game/progression/item_kinds.h"

namespace game {

REGISTER_TYPE(PetSkinConfig);

}  // namespace game
