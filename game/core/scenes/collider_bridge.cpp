#include "game/core/scenes/collider_bridge.h"

#include "engine/template.h"

namespace game {

REGISTER_TYPE(ColliderBridge);

}  // namespace game
