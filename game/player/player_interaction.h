#pragma once

#include "engine/event.h"

namespace game {

// How the button that begins an interaction looks.
enum class PlayerInteractionType {
  Generic = 0,
  Dialog = 1,
  Door = 2,
  Buy = 3,
  Portal = 4,
  Loot = 5,
  None = 100
};

// Something that the player stands near enough to use.
struct InteractionButtonAction {
  engine::Handler<> Action;
  PlayerInteractionType InteractionType = PlayerInteractionType::Generic;
};

}  // namespace game
