#pragma once

#include "game/fighters/enemies/enemy_types.h"

namespace game {

// How much harder a higher ascension makes the enemies. Bonuses are factors.
class AscensionController {
 public:
  virtual ~AscensionController() = default;
  virtual float GetEnemyHealthBonus(int ascensionLevel) const = 0;
  virtual float GetEnemyDamageBonus(int ascensionLevel) const = 0;
  virtual float GetEnemyShieldAmount(EnemyShieldCategory category,
                                     int ascensionLevel) const = 0;  // in percents
  virtual float GetEnemyCooldownReductionBonus(int ascensionLevel) const = 0;
};

}  // namespace game
