#include "game/progression/schools_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/collections.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

REGISTER_TYPE(SchoolsConfig);

std::vector<School> SchoolsConfig::AvailableSchools() const {
  std::vector<School> available = _starterSchools;
  for (const auto& group : _unlockableSchools)
    if (group.SchoolsUnlockedUmc->IsUnlocked())
      available.insert(available.end(), group.Schools.begin(), group.Schools.end());
  return available;
}

Ref<UnlockableMechanicConfig> SchoolsConfig::GetUnlockableMechanicForSchool(School school) const {
  for (const auto& group : _unlockableSchools)
    if (Contains(group.Schools, school)) return group.SchoolsUnlockedUmc;
  return {};
}

}  // namespace game
