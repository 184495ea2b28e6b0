#pragma once

#include <algorithm>
#include <vector>

#include "engine/assets.h"
#include "engine/component.h"
#include "game/core/engine_types.h"
#include "game/fighters/enemies/enemy_config.h"

namespace game {

// A place in a room where enemies appear. It may be somebody's home: whoever appears there is of that kind.
class EnemySpawn : public engine::Component {
 public:
  AUTHORED(engine::Component, OverrideSpawnedEnemy, ForcedEnemy)

  bool OverrideSpawnedEnemy = false;
  Ref<EnemyConfig> ForcedEnemy;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (OverrideSpawnedEnemy && !ForcedEnemy) tell("OverrideSpawnedEnemy needs a ForcedEnemy");
  }
};

struct EnemySpawnConfig {
  AUTHORED(engine::None, EnemyConfig, SpawnId)

  Ref<game::EnemyConfig> EnemyConfig;
  int SpawnId = 0;  // which of the room's places
};

struct EnemyWaveConfig {
  AUTHORED(engine::None, EnemySpawnConfigs)

  std::vector<EnemySpawnConfig> EnemySpawnConfigs;

  int HighestSpawnId() const {  // -1 for nobody
    int highest = -1;
    for (const auto& enemy : EnemySpawnConfigs) highest = std::max(highest, enemy.SpawnId);
    return highest;
  }
};

// Who comes into a room, one wave after another.
class EnemyWavesConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Waves, WeightToRespawn)

  std::vector<EnemyWaveConfig> Waves;
  int WeightToRespawn = 0;  // the next wave comes when the living weigh no more than this

  int HighestSpawnId() const {
    int highest = -1;
    for (const auto& wave : Waves) highest = std::max(highest, wave.HighestSpawnId());
    return highest;
  }
};

}  // namespace game
