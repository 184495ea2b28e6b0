#pragma once

#include <vector>

#include "engine/assets.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"
#include "game/run/room_reward_config.h"

// By which odds the choices between two rooms are drawn. Each kind becomes likelier while it isn't picked,
// and rarer when it is.

namespace game {

class ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(engine::None, _blockCategory, _initialOdds, _oddsIncreaseIfNotPicked, _oddsReductionIfPicked)
  bool BlockCategory() const { return _blockCategory; }  // never offered; for kinds of choices only
  int InitialOdds() const { return _initialOdds; }
  int OddsIncreaseIfNotPicked() const { return _oddsIncreaseIfNotPicked; }
  int OddsReductionIfPicked() const { return _oddsReductionIfPicked; }

 private:
  bool _blockCategory = false;
  int _initialOdds = 0, _oddsIncreaseIfNotPicked = 0, _oddsReductionIfPicked = 0;
};

class RunRandomUpgradesRarityConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _rarity, _applyOddsAfterAllPulls, _thirdChoiceProbability)
  RarityBaseEnum Rarity() const { return _rarity; }
  bool ApplyOddsAfterAllPulls() const { return _applyOddsAfterAllPulls; }   // else after each
  float ThirdChoiceProbability() const { return _thirdChoiceProbability; }  // up to 1

 private:
  RarityBaseEnum _rarity = RarityBaseEnum::Common;
  bool _applyOddsAfterAllPulls = false;
  float _thirdChoiceProbability = 0.75f;
};

class RunRandomUpgradesSchoolConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _rewardSchool)
  game::RewardSchool RewardSchool() const { return _rewardSchool; }

 private:
  game::RewardSchool _rewardSchool = game::RewardSchool::AnySchool;
};

class RunRandomUpgradesRewardTypeSkillConfig : public ARunRandomUpgradesCategoryConfig {};

class RunRandomUpgradesRewardTypeAffixConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _schoolConfig)
  const std::vector<RunRandomUpgradesSchoolConfig>& SchoolConfig() const { return _schoolConfig; }

 private:
  std::vector<RunRandomUpgradesSchoolConfig> _schoolConfig;
};

class RunRandomUpgradesRewardTypePassiveConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _categoryUmc, _schoolConfig)
  const Ref<UnlockableMechanicConfig>& CategoryUmc() const { return _categoryUmc; }  // may be missing
  const std::vector<RunRandomUpgradesSchoolConfig>& SchoolConfig() const { return _schoolConfig; }

 private:
  Ref<UnlockableMechanicConfig> _categoryUmc;
  std::vector<RunRandomUpgradesSchoolConfig> _schoolConfig;
};

class RunRandomUpgradesRewardTypeBiElemConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _categoryUmc)
  const Ref<UnlockableMechanicConfig>& CategoryUmc() const { return _categoryUmc; }

 private:
  Ref<UnlockableMechanicConfig> _categoryUmc;
};

class RunRandomUpgradesRunBonusAttributeConfig : public ARunRandomUpgradesCategoryConfig {};

class RunRandomUpgradesRunBonusSchoolDamageConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _requiredRunesAmount)
  int RequiredRunesAmount() const { return _requiredRunesAmount; }

 private:
  int _requiredRunesAmount = 0;
};

class RunRandomUpgradesRunBonusHealConfig : public ARunRandomUpgradesCategoryConfig {};

class RunRandomUpgradesRunBonusSlotUpgradeConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _umc, _rarity, _requiredSkillsAmount, _requiredRunesAmount)
  const Ref<UnlockableMechanicConfig>& Umc() const { return _umc; }  // may be missing
  RarityBaseEnum Rarity() const { return _rarity; }                  // the only one that it comes at
  int RequiredSkillsAmount() const { return _requiredSkillsAmount; }
  int RequiredRunesAmount() const { return _requiredRunesAmount; }

 private:
  Ref<UnlockableMechanicConfig> _umc;
  RarityBaseEnum _rarity = RarityBaseEnum::Common;
  int _requiredSkillsAmount = 0, _requiredRunesAmount = 0;
};

class RunRandomUpgradesRunBonusAddAffixSlotConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _rarity)
  RarityBaseEnum Rarity() const { return _rarity; }

 private:
  RarityBaseEnum _rarity = RarityBaseEnum::Common;
};

class RunRandomUpgradesRewardTypeRunBonusConfig : public ARunRandomUpgradesCategoryConfig {
 public:
  AUTHORED(ARunRandomUpgradesCategoryConfig, _attributes, _schoolDamages, _heal, _slotUpgrades, _addAffixSlot)
  const RunRandomUpgradesRunBonusAttributeConfig& Attributes() const { return _attributes; }
  const RunRandomUpgradesRunBonusSchoolDamageConfig& SchoolDamages() const { return _schoolDamages; }
  const RunRandomUpgradesRunBonusHealConfig& Heal() const { return _heal; }
  const RunRandomUpgradesRunBonusSlotUpgradeConfig& SlotUpgrades() const { return _slotUpgrades; }
  const RunRandomUpgradesRunBonusAddAffixSlotConfig& AddAffixSlot() const { return _addAffixSlot; }

 private:
  RunRandomUpgradesRunBonusAttributeConfig _attributes;
  RunRandomUpgradesRunBonusSchoolDamageConfig _schoolDamages;
  RunRandomUpgradesRunBonusHealConfig _heal;
  RunRandomUpgradesRunBonusSlotUpgradeConfig _slotUpgrades;
  RunRandomUpgradesRunBonusAddAffixSlotConfig _addAffixSlot;
};

class RunRandomUpgradesConfig {
 public:
  AUTHORED(engine::None, _baseLootChoicesAmount, _additionalLootChoiceUmc, _rerollAmount, _rerollUmc,
           _sequenceElementRewardsRarityConfig, _runBonusRewardsRarityConfig,
           _sequenceElementRaritySimulationPulls, _sequenceElementRaritySimulationIterations,
           _skillRewardsConfig, _affixRewardsConfig, _passiveRewardsConfig, _biElemRewardsConfig,
           _runBonusRewardsConfig)
  using Rarities = std::vector<RunRandomUpgradesRarityConfig>;

  int BaseLootChoicesAmount() const { return _baseLootChoicesAmount; }
  const Ref<UnlockableMechanicConfig>& AdditionalLootChoiceUmc() const { return _additionalLootChoiceUmc; }
  int RerollAmount() const { return _rerollAmount; }  // in one run
  const Ref<UnlockableMechanicConfig>& RerollUmc() const { return _rerollUmc; }
  const Rarities& SequenceElementRewardsRarityConfig() const { return _sequenceElementRewardsRarityConfig; }
  const Rarities& RunBonusRewardsRarityConfig() const { return _runBonusRewardsRarityConfig; }
  const RunRandomUpgradesRewardTypeSkillConfig& SkillRewardsConfig() const { return _skillRewardsConfig; }
  const RunRandomUpgradesRewardTypeAffixConfig& AffixRewardsConfig() const { return _affixRewardsConfig; }
  const RunRandomUpgradesRewardTypePassiveConfig& PassiveRewardsConfig() const {
    return _passiveRewardsConfig;
  }
  const RunRandomUpgradesRewardTypeBiElemConfig& BiElemRewardsConfig() const { return _biElemRewardsConfig; }
  const RunRandomUpgradesRewardTypeRunBonusConfig& RunBonusRewardsConfig() const {
    return _runBonusRewardsConfig;
  }

  // For whoever tunes the odds: how often each rarity comes in a long run.
  void LogSequenceElementRaritySimulation() const;

 private:
  int _baseLootChoicesAmount = 0;
  Ref<UnlockableMechanicConfig> _additionalLootChoiceUmc;
  int _rerollAmount = 3;
  Ref<UnlockableMechanicConfig> _rerollUmc;
  Rarities _sequenceElementRewardsRarityConfig, _runBonusRewardsRarityConfig;
  int _sequenceElementRaritySimulationPulls = 100, _sequenceElementRaritySimulationIterations = 10'000;
  RunRandomUpgradesRewardTypeSkillConfig _skillRewardsConfig;
  RunRandomUpgradesRewardTypeAffixConfig _affixRewardsConfig;
  RunRandomUpgradesRewardTypePassiveConfig _passiveRewardsConfig;
  RunRandomUpgradesRewardTypeBiElemConfig _biElemRewardsConfig;
  RunRandomUpgradesRewardTypeRunBonusConfig _runBonusRewardsConfig;
};

}  // namespace game
