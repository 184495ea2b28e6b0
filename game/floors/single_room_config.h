#pragma once

#include <vector>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class EnemySpawn;

// The layout of a room.
class SingleRoomConfig : public engine::Component {
 public:
  virtual const std::vector<Ref<engine::SceneObject>>& DefaultRewardSpawnPositions() const = 0;
  virtual const std::vector<Ref<EnemySpawn>>& EnemySpawns() const = 0;
};

}  // namespace game
