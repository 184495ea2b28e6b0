#include "game/pets_and_trees/global_upgrade_configs.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/texts/string_extensions.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/progression_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(UpgradeDescriptionsConfig);
REGISTER_TYPE(MaxCapTimeIncreaseIdleRewardsUpgradeConfig);
REGISTER_TYPE(RewardBoostTimeIncreaseIdleRewardsUpgradeConfig);
REGISTER_TYPE(GlobalGenerationSpeedIdleRewardsUpgradeConfig);
REGISTER_TYPE(SpecificRewardGenerationSpeedIdleRewardsUpgradeConfig);
REGISTER_TYPE(GlobalFlatAttributeCharactersUpgradeConfig);
REGISTER_TYPE(GlobalPercentAttributeCharactersUpgradeConfig);
REGISTER_TYPE(CharacterFlatAttributeCharactersUpgradeConfig);
REGISTER_TYPE(CharacterPercentAttributeCharactersUpgradeConfig);
REGISTER_TYPE(CharacterSkillLevelCharactersUpgradeConfig);
REGISTER_TYPE(GlobalAdditionalAffixSlotCharactersUpgradeConfig);
REGISTER_TYPE(CanSeeTreasureRoomsRunMechanicsUpgradeConfig);
REGISTER_TYPE(AdRemovalPremiumPerksUpgradeConfig);

namespace {
std::string Written(float amount) {
  return amount == std::trunc(amount) ? fmt::format("{:.0f}", amount) : fmt::format("{:.1f}", amount);
}

void Raise(AttributeBonuses& bonuses, const AttributeUpgradeConfig& upgrade) {
  bonuses[upgrade.Attribute()] += upgrade.IncreaseAmount();
  Managers::Progression->UpdatePlayerAttributes();
}
}  // namespace

// Texts.

std::string ADescribedGlobalUpgradeConfig::GenerateName() const {
  return ReplaceTokens(_customNameAndDescription
                           ? _customName.Text()
                           : DescriptionConfig(*Managers::Progression->UpgradeDescriptions()).Name());
}
std::string ADescribedGlobalUpgradeConfig::GenerateDescription() const {
  return ReplaceTokens(_customNameAndDescription
                           ? _customDescription.Text()
                           : DescriptionConfig(*Managers::Progression->UpgradeDescriptions()).Description());
}
Ref<Sprite> ADescribedGlobalUpgradeConfig::Icon() const {
  return DescriptionConfig(*Managers::Progression->UpgradeDescriptions()).Icon();
}

std::string IdleRewardsUpgradeConfig::ReplaceTokens(std::string text) const {
  return ReplaceKeyword(std::move(text), "increaseInPercents", std::to_string(_increaseInPercents));
}
std::string SpecificRewardGenerationSpeedIdleRewardsUpgradeConfig::ReplaceTokens(std::string text) const {
  return IdleRewardsUpgradeConfig::ReplaceTokens(ReplaceKeyword(std::move(text), "reward", _reward->Name()));
}
std::string AttributeUpgradeConfig::ReplaceTokens(std::string text) const {
  text = ReplaceKeyword(std::move(text), "statType", LocalizedNameOf(_attribute));
  return ReplaceKeyword(std::move(text), "statAmount",
                        Written(_increaseAmount) + (HasPercentSign() ? "%" : ""));
}
std::string CharacterAttributeUpgradeConfig::ReplaceTokens(std::string text) const {
  return AttributeUpgradeConfig::ReplaceTokens(
      ReplaceKeyword(std::move(text), "character", _character->Name()));
}
bool CharacterFlatAttributeCharactersUpgradeConfig::HasPercentSign() const {
  return AttributeType::GetFromBaseEnumValue(Attribute()).DisplayPercentageSign();
}

std::string CharacterSkillLevelCharactersUpgradeConfig::ReplaceTokens(std::string text) const {
  const auto& charges = _character->CharacterSkillCharges;
  const auto& cooldown = _character->CharacterSkillCooldown;
  const std::pair<const char*, std::string> tokens[] = {
      {"character", _character->Name()},
      {"skillLevel", std::to_string(_skillLevel)},
      {"skillName", _character->CharacterSkill.Load()->Name()},
      {"oldSkillCharges", std::to_string(charges.FinalValue(_skillLevel - 1))},
      {"newSkillCharges", std::to_string(charges.FinalValue(_skillLevel))},
      {"oldCooldown", std::to_string(Truncated(cooldown.FinalValue(_skillLevel - 1)))},
      {"newCooldown", std::to_string(Truncated(cooldown.FinalValue(_skillLevel)))}};
  for (const auto& [token, value] : tokens) text = ReplaceKeyword(std::move(text), token, value);
  return text;
}
std::string GlobalAdditionalAffixSlotCharactersUpgradeConfig::ReplaceTokens(std::string text) const {
  return ReplaceKeyword(std::move(text), "skillIndex", std::to_string(_skillIndex));
}

using Descriptions = UpgradeDescriptionsConfig;
UpgradeDescriptionConfig MaxCapTimeIncreaseIdleRewardsUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return all.IdleRewardsMaxCapTimeIncrease;
}
UpgradeDescriptionConfig RewardBoostTimeIncreaseIdleRewardsUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return all.IdleRewardsRewardBoostTimeIncrease;
}
UpgradeDescriptionConfig GlobalGenerationSpeedIdleRewardsUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return all.IdleRewardsGlobalGenerationSpeed;
}
UpgradeDescriptionConfig SpecificRewardGenerationSpeedIdleRewardsUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return all.IdleRewardsSpecificRewardGenerationSpeed;
}
UpgradeDescriptionConfig AttributeUpgradeConfig::WithAttributeIcon(
    const UpgradeDescriptionConfig& texts) const {
  return {Constants::UiAttributeIconColor(_attribute), texts};
}
UpgradeDescriptionConfig GlobalFlatAttributeCharactersUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return WithAttributeIcon(all.CharactersGlobalFlatAttribute);
}
UpgradeDescriptionConfig GlobalPercentAttributeCharactersUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return WithAttributeIcon(all.CharactersGlobalPercentAttribute);
}
UpgradeDescriptionConfig CharacterFlatAttributeCharactersUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return WithAttributeIcon(all.CharactersCharacterFlatAttribute);
}
UpgradeDescriptionConfig CharacterPercentAttributeCharactersUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return WithAttributeIcon(all.CharactersCharacterPercentAttribute);
}
UpgradeDescriptionConfig CharacterSkillLevelCharactersUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return all.CharactersCharacterSkillLevel;
}
UpgradeDescriptionConfig GlobalAdditionalAffixSlotCharactersUpgradeConfig::DescriptionConfig(
    const Descriptions& all) const {
  return all.CharactersGlobalAdditionalRuneSlot;
}

// What they give.

void MaxCapTimeIncreaseIdleRewardsUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  upgrades.IdleRewards.MaxCapTimeIncreaseInPercents += IncreaseInPercents();
}
void RewardBoostTimeIncreaseIdleRewardsUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  upgrades.IdleRewards.RewardBoostTimeIncreaseInPercents += IncreaseInPercents();
}
void GlobalGenerationSpeedIdleRewardsUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  upgrades.IdleRewards.GlobalGenerationSpeedIncreaseInPercents += IncreaseInPercents();
}
void SpecificRewardGenerationSpeedIdleRewardsUpgradeConfig::ApplyTo(
    GlobalUpgradesController& upgrades) const {
  upgrades.IdleRewards.SpecificRewardGenerationSpeedIncreaseInPercents[_reward->Id()] += IncreaseInPercents();
}
void GlobalFlatAttributeCharactersUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  Raise(upgrades.Characters.GlobalFlatAttributeUpgrades, *this);
}
void GlobalPercentAttributeCharactersUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  Raise(upgrades.Characters.GlobalPercentAttributesUpgrades, *this);
}
void CharacterFlatAttributeCharactersUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  Raise(upgrades.Characters.SpecificCharacterFlatAttributeUpgrades[Character()->Id()], *this);
}
void CharacterPercentAttributeCharactersUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  Raise(upgrades.Characters.SpecificCharacterPercentAttributeUpgrades[Character()->Id()], *this);
}
void CharacterSkillLevelCharactersUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  int& level = upgrades.Characters.SpecificCharacterSkillLevel[_character->Id()];
  level = std::max(level, _skillLevel);
}
void GlobalAdditionalAffixSlotCharactersUpgradeConfig::ApplyTo(GlobalUpgradesController& upgrades) const {
  upgrades.Characters.GlobalAdditionalAffixSlots.push_back(_skillIndex);
}

}  // namespace game
