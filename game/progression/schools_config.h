#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"

namespace game {

class UnlockableMechanicConfig;

struct UnlockableSchools {
  AUTHORED(engine::None, SchoolsUnlockedUmc, Schools)
  Ref<UnlockableMechanicConfig> SchoolsUnlockedUmc;
  std::vector<School> Schools;
};

// Which schools a run may use.
class SchoolsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _starterSchools, _unlockableSchools)

  std::vector<School> AvailableSchools() const;                                       // now
  Ref<UnlockableMechanicConfig> GetUnlockableMechanicForSchool(School school) const;  // none for a starter

 private:
  std::vector<School> _starterSchools;
  std::vector<UnlockableSchools> _unlockableSchools;
};

}  // namespace game
