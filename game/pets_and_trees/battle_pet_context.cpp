#include "game/pets_and_trees/battle_pet_context.h"

#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

BattlePetContext::BattlePetContext(Ref<BattlePetController> applier, int scalingLevel)
    : _applier(applier), _scalingLevel(scalingLevel), _casterIdentity(Caster()->Identity()) {}

Ref<FighterEntity> BattlePetContext::Caster() const { return CurrentPlayerFighter(); }

}  // namespace game
