#pragma once

#include <string>

#include "engine/assets.h"
#include "game/core/engine_types.h"

namespace game {

// An event, as it looks in the hub.
class EventModeConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, TechnicalName, EventMenu)
  std::string TechnicalName;                        // its decorations in the hub go by it
  engine::AssetRef<engine::SceneObject> EventMenu;  // its view
};

}  // namespace game
