#include "game/combat/runes/battle_pet_context.h"

#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"

namespace game {

BattlePetContext::BattlePetContext(Ref<BattlePetController> applier, int scalingLevel)
    : _applier(applier), _scalingLevel(scalingLevel), _casterIdentity(Caster()->Identity()) {}

Ref<FighterEntity> BattlePetContext::Caster() const { return Managers::Player->Player()->Fighter(); }

}  // namespace game
