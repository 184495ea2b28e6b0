#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"

namespace game {

// The tiles of a recycling list. Those that aren't seen wait for their next turn.
class ItemTiles {
 public:
  engine::SceneObject& Take(const engine::RecyclingList& list,
                            const engine::AssetRef<engine::SceneObject>& tile);
  void PutAway(engine::SceneObject& tile, engine::SceneObject& keeper);
  static void SelectFirst(const engine::RecyclingList& list);

 private:
  std::vector<Ref<engine::SceneObject>> _waiting;
};

}  // namespace game
