#pragma once

#include "game/fighters/enemies/enemy_config.h"

namespace game {

// What missions can count. Their configs hold the numbers.
enum class GameMetricType { EnemyKilled = 3 };

// What happened, and how much it counts.
struct AGameMetricSpecifications {
  virtual ~AGameMetricSpecifications() = default;
  int ProgressValue = 1;
};

struct EnemyKilledGameMetricSpecifications : AGameMetricSpecifications {
  explicit EnemyKilledGameMetricSpecifications(Ref<game::EnemyConfig> config,
                                               Ref<game::EnemyArchetype> archetype = {})
      : EnemyConfig(config), EnemyArchetype(archetype ? archetype : config->Archetype()) {}

  Ref<game::EnemyConfig> EnemyConfig;
  Ref<game::EnemyArchetype> EnemyArchetype;
};

// Tells the missions what the player does.
class GameMetricsManager {
 public:
  virtual ~GameMetricsManager() = default;
  virtual void HandleEvent(GameMetricType type, const AGameMetricSpecifications& specifications) = 0;
};

}  // namespace game
