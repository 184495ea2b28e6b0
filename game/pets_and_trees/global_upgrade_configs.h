#pragma once

#include <string>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/pets_and_trees/global_upgrades.h"

// The lasting bonuses that are sold and given outside of runs.

namespace game {

class AInventoryItemConfig;
class CharacterProgressionConfig;
class UpgradeDescriptionsConfig;
enum class AttributeTypeBaseEnum;

class UpgradeDescriptionConfig {
 public:
  AUTHORED(engine::None, _icon, _name, _description)
  UpgradeDescriptionConfig() = default;
  UpgradeDescriptionConfig(Ref<engine::Sprite> icon, const UpgradeDescriptionConfig& texts)
      : _icon(std::move(icon)), _name(texts._name), _description(texts._description) {}

  const Ref<engine::Sprite>& Icon() const { return _icon; }
  std::string Name() const { return _name.Text(); }
  std::string Description() const { return _description.Text(); }

 private:
  Ref<engine::Sprite> _icon;
  engine::LocalizedText _name, _description;
};

// How upgrades are described, as long as they have no words of their own.
class UpgradeDescriptionsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, IdleRewardsMaxCapTimeIncrease, IdleRewardsRewardBoostTimeIncrease,
           IdleRewardsGlobalGenerationSpeed, IdleRewardsSpecificRewardGenerationSpeed,
           CharactersGlobalFlatAttribute, CharactersGlobalPercentAttribute, CharactersCharacterFlatAttribute,
           CharactersCharacterPercentAttribute, CharactersCharacterSkillLevel,
           CharactersGlobalAdditionalRuneSlot, CanSeeTreasureRooms, AdRemoval)
  UpgradeDescriptionConfig IdleRewardsMaxCapTimeIncrease, IdleRewardsRewardBoostTimeIncrease,
      IdleRewardsGlobalGenerationSpeed, IdleRewardsSpecificRewardGenerationSpeed,
      CharactersGlobalFlatAttribute, CharactersGlobalPercentAttribute, CharactersCharacterFlatAttribute,
      CharactersCharacterPercentAttribute, CharactersCharacterSkillLevel, CharactersGlobalAdditionalRuneSlot,
      CanSeeTreasureRooms, AdRemoval;
};

// Says what it gives: {statAmount} and the like stand for its numbers.
class ADescribedGlobalUpgradeConfig : public AGlobalUpgradeConfig {
 public:
  AUTHORED(AGlobalUpgradeConfig, _customNameAndDescription, _customName, _customDescription)

  virtual UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const = 0;
  virtual std::string ReplaceTokens(std::string text) const { return text; }
  std::string GenerateName() const;
  std::string GenerateDescription() const;
  Ref<engine::Sprite> Icon() const;

 private:
  bool _customNameAndDescription = false;
  engine::LocalizedText _customName, _customDescription;
};

// The Pot.
class IdleRewardsUpgradeConfig : public ADescribedGlobalUpgradeConfig {
 public:
  AUTHORED(ADescribedGlobalUpgradeConfig, _increaseInPercents)
  int IncreaseInPercents() const { return _increaseInPercents; }
  std::string ReplaceTokens(std::string text) const override;

 private:
  int _increaseInPercents = 0;
};
class MaxCapTimeIncreaseIdleRewardsUpgradeConfig : public IdleRewardsUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;
};
class RewardBoostTimeIncreaseIdleRewardsUpgradeConfig : public IdleRewardsUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;
};
class GlobalGenerationSpeedIdleRewardsUpgradeConfig : public IdleRewardsUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;
};
class SpecificRewardGenerationSpeedIdleRewardsUpgradeConfig : public IdleRewardsUpgradeConfig {
 public:
  AUTHORED(IdleRewardsUpgradeConfig, _reward)
  const Ref<AInventoryItemConfig>& Reward() const { return _reward; }
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;
  std::string ReplaceTokens(std::string text) const override;

 private:
  Ref<AInventoryItemConfig> _reward;
};

// Attributes of all characters, or of one. Points, or percents of what there is.
class AttributeUpgradeConfig : public ADescribedGlobalUpgradeConfig {
 public:
  AUTHORED(ADescribedGlobalUpgradeConfig, _attribute, _increaseAmount)
  AttributeTypeBaseEnum Attribute() const { return _attribute; }
  float IncreaseAmount() const { return _increaseAmount; }
  std::string ReplaceTokens(std::string text) const override;

 protected:
  virtual bool HasPercentSign() const = 0;
  UpgradeDescriptionConfig WithAttributeIcon(const UpgradeDescriptionConfig& texts) const;

 private:
  AttributeTypeBaseEnum _attribute{};
  float _increaseAmount = 0;
};
class GlobalFlatAttributeCharactersUpgradeConfig : public AttributeUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;

 protected:
  bool HasPercentSign() const override { return false; }
};
class GlobalPercentAttributeCharactersUpgradeConfig : public AttributeUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;

 protected:
  bool HasPercentSign() const override { return true; }
};
class CharacterAttributeUpgradeConfig : public AttributeUpgradeConfig {
 public:
  AUTHORED(AttributeUpgradeConfig, _character)
  const Ref<CharacterProgressionConfig>& Character() const { return _character; }
  std::string ReplaceTokens(std::string text) const override;

 private:
  Ref<CharacterProgressionConfig> _character;
};
class CharacterFlatAttributeCharactersUpgradeConfig : public CharacterAttributeUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;

 protected:
  bool HasPercentSign() const override;
};
class CharacterPercentAttributeCharactersUpgradeConfig : public CharacterAttributeUpgradeConfig {
 public:
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;

 protected:
  bool HasPercentSign() const override { return true; }
};

// The ability of one character.
class CharacterSkillLevelCharactersUpgradeConfig : public ADescribedGlobalUpgradeConfig {
 public:
  AUTHORED(ADescribedGlobalUpgradeConfig, _character, _skillLevel)
  const Ref<CharacterProgressionConfig>& Character() const { return _character; }
  int SkillLevel() const { return _skillLevel; }
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;
  std::string ReplaceTokens(std::string text) const override;

 private:
  Ref<CharacterProgressionConfig> _character;
  int _skillLevel = 0;
};

class GlobalAdditionalAffixSlotCharactersUpgradeConfig : public ADescribedGlobalUpgradeConfig {
 public:
  AUTHORED(ADescribedGlobalUpgradeConfig, _skillIndex)
  int SkillIndex() const { return _skillIndex; }
  void ApplyTo(GlobalUpgradesController& upgrades) const override;
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override;
  std::string ReplaceTokens(std::string text) const override;

 private:
  int _skillIndex = 0;
};

class CanSeeTreasureRoomsRunMechanicsUpgradeConfig : public ADescribedGlobalUpgradeConfig {
 public:
  AUTHORED(ADescribedGlobalUpgradeConfig)
  void ApplyTo(GlobalUpgradesController& upgrades) const override {
    upgrades.RunMechanics.CanSeeTreasureRooms = true;
  }
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override {
    return descriptions.CanSeeTreasureRooms;
  }
};

class AdRemovalPremiumPerksUpgradeConfig : public ADescribedGlobalUpgradeConfig {
 public:
  AUTHORED(ADescribedGlobalUpgradeConfig)
  void ApplyTo(GlobalUpgradesController& upgrades) const override {
    upgrades.PremiumPerks.HasAdRemoval = true;
  }
  UpgradeDescriptionConfig DescriptionConfig(const UpgradeDescriptionsConfig& descriptions) const override {
    return descriptions.AdRemoval;
  }
};

}  // namespace game
