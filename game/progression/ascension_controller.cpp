#include "game/progression/ascension_controller.h"

#include <algorithm>

#include "engine/log.h"
#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AscensionConfig);

float AscensionLevelConfig::ShieldAmount(EnemyShieldCategory category) const {
  auto found = std::ranges::find(ShieldAmounts, category, &EnemyShieldCategoryWithAmount::ShieldCategory);
  return found == ShieldAmounts.end() ? 0 : found->Amount;
}

void AscensionConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (AscensionLevelConfigs.empty()) tell("there must be a level 0");
  for (const auto& level : AscensionLevelConfigs)
    if (std::min({level.EnemyHpScaling, level.EnemyDamageScaling, level.EnemyWaveScaling,
                  level.EnemyCooldownReductionScaling}) <= 0)
      tell("a factor must be above 0");
}

AscensionController::AscensionController()
    : Config(Assets::Current().Load<AscensionConfig>("AscensionConfig")) {}

int AscensionController::AscensionLevelsAmount() const {
  return static_cast<int>(Config->AscensionLevelConfigs.size()) - 1;
}

const AscensionLevelConfig& AscensionController::Level(int ascensionLevel) const {
  int known = std::clamp(ascensionLevel, 0, AscensionLevelsAmount());
  if (known != ascensionLevel)
    Log::Warning("There is no ascension level " + std::to_string(ascensionLevel), "AscensionConfig");
  return Config->AscensionLevelConfigs.at(known);
}

float AscensionController::GetEnemyWaveWeightScaling(int ascensionLevel) const {
  return (GetEnemyTotalWeightScaling(ascensionLevel) - 1) * 0.5f + 1;
}
float AscensionController::GetEnemyWeightBeforeRespawnScaling(int ascensionLevel) const {
  return GetEnemyWaveWeightScaling(ascensionLevel);
}

}  // namespace game
