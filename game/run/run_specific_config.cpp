#include "game/run/run_specific_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/terms/attribute_type.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/inventory_item_config.h"
#include "game/run/boss_fight_config.h"
#include "game/run/progression_loots_config.h"
#include "game/run/room_setup_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RerollableRewardsConfig);
REGISTER_TYPE(RunSpecificConfig);
REGISTER_TYPE(RunSpecificsConfigDataTable);

const OverriddenInitialSequence* RunSpecificConfig::OverriddenInitialSequenceForCharacter(
    const std::string& characterId) const {
  auto found = std::ranges::find(_overriddenSequences, characterId,
                                 [](auto& sequence) { return sequence.Character()->Id(); });
  return found == _overriddenSequences.end() ? nullptr : &*found;
}

void RunSpecificConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Id().empty()) tell("a run needs an _id");
  if (!_bossConfigsByBiome) tell("_bossConfigsByBiome is missing");
  if (_forceCharacter && !_forcedCharacter) tell("_forcedCharacter is missing");
  if (_rerollableSkillsAmount > 0 && !_rerollableRewardsConfig) tell("_rerollableRewardsConfig is missing");
  if (_additionalRandomModifiersAmount > static_cast<int>(_randomModifiersPool.size()))
    tell("_randomModifiersPool is too small");
  for (const auto& status : _playerStatuses) StatusCore::CheckThatItLasts(status, tell);
}

}  // namespace game
