#include "game/core/collider_bridge.h"

#include "engine/template.h"

namespace game {

REGISTER_TYPE(ColliderBridge);

}  // namespace game
