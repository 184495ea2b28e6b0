#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/event.h"
#include "game/core/engine_types.h"
#include "game/fighters/enemies/enemy_types.h"

namespace game {

struct EnemyShieldCategoryWithAmount {
  AUTHORED(engine::None, ShieldCategory, Amount)
  EnemyShieldCategory ShieldCategory{};
  float Amount = 0;  // percents of health
};

// Factors of 1 change nothing.
struct AscensionLevelConfig {
  AUTHORED(engine::None, EnemyHpScaling, EnemyDamageScaling, EnemyWaveScaling, EnemyCooldownReductionScaling,
           ShieldAmounts)
  float EnemyHpScaling = 1, EnemyDamageScaling = 1;
  float EnemyWaveScaling = 1;  // how much fights in a room
  float EnemyCooldownReductionScaling = 1;
  std::vector<EnemyShieldCategoryWithAmount> ShieldAmounts;

  float ShieldAmount(EnemyShieldCategory category) const;
};

class AscensionConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, AscensionLevelConfigs)
  std::vector<AscensionLevelConfig> AscensionLevelConfigs;  // from level 0 on

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// How much harder a higher ascension makes the enemies. A level beyond the table counts as the nearest one.
class AscensionController : public engine::Object {
 public:
  AscensionController();
  Ref<AscensionConfig> Config;

  int AscensionLevelsAmount() const;  // the highest level
  float GetEnemyHpBonus(int ascensionLevel) const { return Level(ascensionLevel).EnemyHpScaling; }
  float GetEnemyDamageBonus(int ascensionLevel) const { return Level(ascensionLevel).EnemyDamageScaling; }
  float GetEnemyShieldBonus(int ascensionLevel, EnemyShieldCategory category) const {
    return Level(ascensionLevel).ShieldAmount(category);
  }
  float GetEnemyCooldownReductionBonus(int ascensionLevel) const {
    return Level(ascensionLevel).EnemyCooldownReductionScaling;
  }

  // How much may fight in a room, at once, and before more come. The last two grow half as fast.
  float GetEnemyTotalWeightScaling(int ascensionLevel) const {
    return Level(ascensionLevel).EnemyWaveScaling;
  }
  float GetEnemyWaveWeightScaling(int ascensionLevel) const;
  float GetEnemyWeightBeforeRespawnScaling(int ascensionLevel) const;

 private:
  const AscensionLevelConfig& Level(int ascensionLevel) const;
};

}  // namespace game
