#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"
#include "game/fighters/enemies/enemy_types.h"

namespace game {

class EnemyConfig;

// A family of enemies: one for each school, or a plain list.
class EnemyArchetype : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _localizedName, _enemyType, Weight, Ratio, HasVariantsForEachSchool,
           EnemyArchetypeVariants)

  int Weight = 10;  // that one of them has in a wave
  float Ratio = 1;
  bool HasVariantsForEachSchool = false;
  std::vector<Ref<EnemyConfig>> EnemyArchetypeVariants;

  std::string Name() const { return _localizedName.Text(); }
  game::EnemyType EnemyType() const { return _enemyType; }
  // The one of the school, or the one at the index, around and around. None when there is none.
  Ref<EnemyConfig> GetEnemyConfig(School school, int index) const;
  std::vector<std::string> SoundBanks() const;  // one for each variant; may be blank

 private:
  engine::LocalizedText _localizedName;
  game::EnemyType _enemyType = game::EnemyType::AreaSmall;
};

}  // namespace game
