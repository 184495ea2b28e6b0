#include "game/combat/runes/bi_elem_config.h"

#include <algorithm>
#include <utility>

#include "engine/template.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/collections.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BiElemConfig);
REGISTER_TYPE(PlayerBiElemConfigs);

bool BiElemConfig::HasSchool(School school) const { return Contains(_schools, school); }

std::string BiElemConfig::Description() const { return GetDescription(CurrentPlayerFighter()); }

// The numbers and statuses are those of its skill.
std::string BiElemConfig::GetDescription(Ref<FighterEntity> fighter) const {
  auto skill = _biElemPrefab.Load();
  if (!skill) return _description.Text();
  auto text = DescriptionUtils::InsertTokens(_description.Text(),
                                             CollectDescriptionTokens({&skill->Owner()}, fighter));
  return DescriptionUtils::InsertStatuses(std::move(text), skill->GetLinkedStatuses(fighter), true);
}

Ref<BiElemConfig> PlayerBiElemConfigs::GetBiElemConfig(const std::string& id) const {
  auto found = std::ranges::find(_biElemConfigs, id, [](const auto& config) { return config->Id(); });
  return found == _biElemConfigs.end() ? nullptr : *found;
}

PlayerBiElemConfigs::Configs PlayerBiElemConfigs::GetBiElemConfigsForSchool(School school) const {
  Configs configs;
  std::ranges::copy_if(_biElemConfigs, std::back_inserter(configs),
                       [school](const auto& config) { return config->HasSchool(school); });
  return configs;
}

bool PlayerBiElemConfigs::AreSchoolsConverging(School school1, School school2) const {
  return school1 != school2 && std::ranges::any_of(_biElemConfigs, [&](const auto& config) {
           return config->HasSchool(school1) && config->HasSchool(school2);
         });
}

}  // namespace game
