#pragma once

#include "engine/event.h"

namespace game {

enum class EnemyShieldCategory;

// How much harder a higher ascension makes the enemies. Bonuses are factors.
class AscensionController : public engine::Object {
 public:
  virtual int AscensionLevelsAmount() const = 0;  // the highest level
  virtual float GetEnemyHpBonus(int ascensionLevel) const = 0;
  virtual float GetEnemyDamageBonus(int ascensionLevel) const = 0;
  virtual float GetEnemyShieldBonus(int ascensionLevel,
                                    EnemyShieldCategory category) const = 0;  // in percents
  virtual float GetEnemyCooldownReductionBonus(int ascensionLevel) const = 0;

  // How much may fight in a room, at once, and before more come.
  virtual float GetEnemyTotalWeightScaling(int ascensionLevel) const = 0;
  virtual float GetEnemyWaveWeightScaling(int ascensionLevel) const = 0;
  virtual float GetEnemyWeightBeforeRespawnScaling(int ascensionLevel) const = 0;
};

}  // namespace game
