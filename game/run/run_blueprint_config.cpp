#include "game/run/run_blueprint_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/terms/attribute_type.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/progression/item_kinds.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/upgrades/run_bonuses_config.h"

namespace game {

using namespace engine;
using Tell = FunctionRef<const std::string&>;

REGISTER_TYPE(RunSubAreaConfig);
REGISTER_TYPE(RunAreaCommonConfig);
REGISTER_TYPE(RunBlueprintCommonConfig);
REGISTER_TYPE(RunBlueprintConfig);
REGISTER_TYPE(RunBlueprintsConfigDataTable);

void RunSubAreaConfig::FindMistakes(const Tell& tell) const {
  if (!_allowedEnemyTypes.empty() && _enemiesWavesWeight <= 0) tell("a wave needs an _enemiesWavesWeight");
}

namespace {

template <class Config>
bool HasRule(const Config& config, RewardSchool rule) {  // exactly once: saves hold a rule's odds by its name
  return std::ranges::count(config.SchoolConfig(), rule, &RunRandomUpgradesSchoolConfig::RewardSchool) == 1;
}

// What is drawn by schools needs a rule for each of those that it can come from.
template <class Affixes, class Passives>
void CheckRules(const Affixes& affixes, const Passives& passives, const Tell& tell) {
  if (!HasRule(affixes, RewardSchool::InBuild) || !HasRule(affixes, RewardSchool::NotInBuild))
    tell("runes need the rules InBuild and NotInBuild");
  if (!HasRule(passives, RewardSchool::InBuild)) tell("passives need the rule InBuild");
}

}  // namespace

void RunBlueprintCommonConfig::FindMistakes(const Tell& tell) const {
  if (_additionalEnemyHpPercentPerScalingLevel.empty())
    tell("_additionalEnemyHpPercentPerScalingLevel is empty");
  if (!_treasureRoomRewardPool || _treasureRoomRewardPool->PoolEntries.empty())
    tell("treasure rooms have nothing to offer");

  const auto& upgrades = _randomUpgradesConfig;
  if (!upgrades.AdditionalLootChoiceUmc()) tell("_additionalLootChoiceUmc is missing");
  if (!upgrades.BiElemRewardsConfig().CategoryUmc()) tell("the _categoryUmc of twin skills is missing");
  CheckRules(upgrades.AffixRewardsConfig(), upgrades.PassiveRewardsConfig(), tell);
  const auto& wares = _merchantConfig.RandomUpgradesConfig();
  if (!_merchantConfig.SlotsConfig().empty()) CheckRules(wares.AffixesConfig(), wares.PassivesConfig(), tell);

  // A rarity that has nothing to give would still be drawn.
  auto affixes = AllAuthored<AffixConfig>();
  for (const auto& odds : upgrades.SequenceElementRewardsRarityConfig())
    if (std::ranges::none_of(affixes, [&](auto& affix) { return affix->Rarity() == odds.Rarity(); }))
      tell("there is no rune of the rarity " + std::string(NameOf(odds.Rarity())));
  for (const auto& bonuses : AllAuthored<RunBonusesConfig>())
    for (const auto& odds : upgrades.RunBonusRewardsRarityConfig())
      if (!bonuses->HasBonusesOf(odds.Rarity()))
        tell("there is no run bonus of the rarity " + std::string(NameOf(odds.Rarity())));
}

void RunBlueprintConfig::FindMistakes(const Tell& tell) const {
  if (Id().empty()) tell("a blueprint needs an _id");
  if (!_commonConfig) return tell("_commonConfig is missing");

  std::vector<const RoomsGroup*> groups;
  for (const auto& area : _areasConfig) {
    if (!area.CommonConfig() || area.SubAreas().empty()) tell("an area needs a _commonConfig and _subAreas");
    for (const auto& subArea : area.SubAreas()) {
      if (!subArea.Config() || !subArea.RoomGroups())
        return tell("a sub-area needs its _config and _roomGroups");
      for (const auto& group : subArea.RoomGroups()->RoomsGroups) groups.push_back(&group);
    }
  }
  if (groups.empty()) return tell("there is no room in it");
  if (groups.front()->RoomsDefinitions.size() != 1)
    tell("the first group needs exactly one room: a run would begin in any of them");

  size_t merchants = 0;
  for (const auto* group : groups)
    merchants += std::ranges::count_if(group->RoomsDefinitions, &RoomDefinition::CanHoldMerchant);
  if (merchants > _commonConfig->MerchantConfig().ProgressiveConfig().size())
    tell(fmt::format("a run can meet {} merchants, more than there are prices for", merchants));
}

}  // namespace game
