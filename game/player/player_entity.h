#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class FighterEntity;
class PlayerLootHandler;

// The player's character.
class PlayerEntity : public engine::Component {
 public:
  AUTHORED(engine::Component)

  const Ref<FighterEntity>& Fighter() const { return _fighter; }
  const Ref<PlayerLootHandler>& Loot() const { return _loot; }

  void OnCreated() override;

 private:
  Ref<FighterEntity> _fighter;
  Ref<PlayerLootHandler> _loot;
};

}  // namespace game
