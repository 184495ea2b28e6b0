#include "game/player/player_entity.h"

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_loot_handler.h"

namespace game {

REGISTER_TYPE(PlayerEntity);

void PlayerEntity::OnCreated() {
  _fighter = Find<FighterEntity>();
  _loot = Find<PlayerLootHandler>();
  Sequence = std::make_shared<PlayerSequenceHandler>(*this);
}

}  // namespace game
