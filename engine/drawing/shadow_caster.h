#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/vec.h"

namespace engine {

// Lamps don't shine through the polygon beside it. One that runs clockwise is a gap in those around it.
class ShadowCaster : public Component {
 public:
  AUTHORED(Component)

  void WriteOutline(std::vector<Vec2>& outline) const;  // in the world
  void OnEnabled() override;
};

// Gives every outline of the walls beside it a caster. Their fronts, below which floor or a hole lies, cast
// none: torches hang there.
class CreateTilesShadowCasters : public Component {
 public:
  AUTHORED(Component)
  void OnStarted() override;
};

}  // namespace engine
