#pragma once

namespace game {

// What makes a run harder, or odder. Configs and saves hold the numbers.
enum class RunModifierType {
  AoeOnDeath = 0,
  ProjectileOnEnemies = 1,
  HarderBosses = 2,
  MoreShieldEnemies = 3,
  EnemiesEnrage = 4,
  Bulb = 5,
  ShieldPillar = 6
};

}  // namespace game
