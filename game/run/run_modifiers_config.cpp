#include "game/run/run_modifiers_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RunModifiersConfig);

const RunModifierConfig* RunModifiersConfig::GetRunModifierConfig(RunModifierType type) const {
  auto found = std::ranges::find(_configs, type, &RunModifierConfig::Type);
  return found == _configs.end() ? nullptr : &*found;
}

std::string RunModifiersConfig::GetRunModifierDescription(RunModifierType type) const {
  const auto* config = GetRunModifierConfig(type);
  return config ? config->Description() : "";
}

Ref<Sprite> RunModifiersConfig::GetRunModifierIcon(RunModifierType type) const {
  const auto* config = GetRunModifierConfig(type);
  return config ? config->Icon() : nullptr;
}

float RunModifiersConfig::AdditionalShieldBonus(EnemyShieldCategory category) const {
  return Contains(_additionalShieldCategories, category) ? _additionalShieldBonus : 0;
}

std::vector<Ref<StatusCore>> RunModifiersConfig::GetPlayerStatusesForModifiers(
    const std::vector<RunModifierType>& active) const {
  std::vector<Ref<StatusCore>> statuses;
  if (Contains(active, RunModifierType::Bulb)) statuses.push_back(_bulbStatus.Load());
  if (Contains(active, RunModifierType::ShieldPillar)) statuses.push_back(_shieldPillarStatus.Load());
  return statuses;
}

void RunModifiersConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (auto name : enum_names::Table<RunModifierType>())
    if (auto type = ValueNamed<RunModifierType>(name); type && !GetRunModifierConfig(*type))
      tell("nothing shows " + std::string(name));
  for (const auto& status : {_enrageStatus, _aoeOnDeathStatus, _projectileOnEnemiesStatus})
    if (!status.HasKey()) tell("a status of the enemies is missing");
  for (const auto& status : {_bulbStatus, _shieldPillarStatus}) StatusCore::CheckThatItLasts(status, tell);
}

}  // namespace game
