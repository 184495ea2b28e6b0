#pragma once

namespace game {

enum class EnemyType {
  AreaSmall = 0,
  AreaMedium = 1,
  AreaLarge = 2,
  Boss = 3,
  Destructible = 4,
  Basic = 5,
  ElementalSmall = 10,
  ElementalMedium = 11,
  ElementalLarge = 12,
  ProjectileShooterOne = 20,
  ProjectileShooterTwo = 21,
  ProjectileShooterThree = 22,
  GapCloserOne = 30,
  GapCloserTwo = 31,
  GapCloserThree = 32
};

enum class EnemyShieldCategory { None = 0, Small = 1, Medium = 2, Large = 3 };

// Who sent an enemy.
enum class EnemySpawnOrigin {
  FightRoomWave = 0,
  SpecificFightRoomWave = 1,
  BossWave = 2,
  BossEvent = 3,
  CombatEffect = 4
};

}  // namespace game
