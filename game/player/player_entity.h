#pragma once

#include "engine/object.h"

namespace game {

class PlayerLootHandler;

// The player's character.
class PlayerEntity {
 public:
  virtual ~PlayerEntity() = default;
  virtual engine::Ref<PlayerLootHandler> Loot() const = 0;
};

}  // namespace game
