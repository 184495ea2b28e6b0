#include "game/run/upgrades/run_bonuses_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/terms/attribute_type.h"
#include "game/save/run_records.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RunBonusesConfig);

namespace {

template <class Entry, class Value>
const Entry* First(const std::vector<Entry>& entries, Value Entry::* field, Value wanted) {
  auto found = std::ranges::find(entries, wanted, field);
  return found == entries.end() ? nullptr : &*found;
}

}  // namespace

int RunBonusesConfig::AttributeBonus(RarityBaseEnum rarity, AttributeTypeBaseEnum attribute) const {
  const auto* bonuses = First(_attributeBonusesByRarity, &AttributeBonusesForRarity::_rarity, rarity);
  const auto* bonus =
      bonuses ? First(bonuses->_bonusesByAttribute, &BonusByAttribute::_attribute, attribute) : nullptr;
  return bonus ? bonus->_bonusPercent : 0;
}

int RunBonusesConfig::SchoolDamageBonus(RarityBaseEnum rarity) const {
  const auto* bonus = First(_schoolDamageBonusByRarity, &SchoolDamageAmountForRarity::_rarity, rarity);
  return bonus ? bonus->_schoolDamageAmount : 0;
}

int RunBonusesConfig::HealAmount(RarityBaseEnum rarity) const {
  const auto* heal = First(_healAmountByRarity, &HealAmountForRarity::_rarity, rarity);
  return heal ? heal->_healAmount : 0;
}

const RunBonusConfig* RunBonusesConfig::GetBonusConfig(RunBonusType type) const {
  auto found = std::ranges::find(_lootChoiceConfigs, type, &RunBonusConfig::RunBonusType);
  return found == _lootChoiceConfigs.end() ? nullptr : &*found;
}

bool RunBonusesConfig::HasBonusesOf(RarityBaseEnum rarity) const {
  return First(_attributeBonusesByRarity, &AttributeBonusesForRarity::_rarity, rarity) ||
         SchoolDamageBonus(rarity) || HealAmount(rarity);
}

void RunBonusesConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (auto name : enum_names::Table<RunBonusType>())
    if (auto type = ValueNamed<RunBonusType>(name); type && !GetBonusConfig(*type))
      tell("nothing shows " + std::string(name));
}

}  // namespace game
