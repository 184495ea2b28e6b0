#pragma once

#include <vector>

#include "game/core/terms/rarity.h"
#include "game/run/room_reward_config.h"
#include "game/run/upgrades/run_random_upgrades_config.h"

// What can be bought and boiled down on the way.

namespace game {

class MerchantSlotConfig {
 public:
  AUTHORED(engine::None, _merchantReward, _slotPrice)
  const RoomRewardConfig& MerchantReward() const { return _merchantReward; }
  int SlotPrice() const { return _slotPrice; }

 private:
  RoomRewardConfig _merchantReward;  // its type decides which kind of ware
  int _slotPrice = 0;
};

class MerchantRarityOdds {
 public:
  AUTHORED(engine::None, _rarity, _odds)
  RarityBaseEnum Rarity() const { return _rarity; }
  int Odds() const { return _odds; }

 private:
  RarityBaseEnum _rarity = RarityBaseEnum::Common;
  int _odds = 0;
};

class MerchantProgressiveConfig {
 public:
  AUTHORED(engine::None, _priceScaling, _rarityOdds)
  float PriceScaling() const { return _priceScaling; }
  const std::vector<MerchantRarityOdds>& RarityOdds() const { return _rarityOdds; }

 private:
  float _priceScaling = 0;
  std::vector<MerchantRarityOdds> _rarityOdds;
};

class MerchantRandomUpgradesConfig {
 public:
  AUTHORED(engine::None, _runBonusesConfig, _skillsConfig, _affixesConfig, _passivesConfig)
  const RunRandomUpgradesRewardTypeRunBonusConfig& RunBonusesConfig() const { return _runBonusesConfig; }
  const RunRandomUpgradesRewardTypeSkillConfig& SkillsConfig() const { return _skillsConfig; }
  const RunRandomUpgradesRewardTypeAffixConfig& AffixesConfig() const { return _affixesConfig; }
  const RunRandomUpgradesRewardTypePassiveConfig& PassivesConfig() const { return _passivesConfig; }

 private:
  RunRandomUpgradesRewardTypeRunBonusConfig _runBonusesConfig;
  RunRandomUpgradesRewardTypeSkillConfig _skillsConfig;
  RunRandomUpgradesRewardTypeAffixConfig _affixesConfig;
  RunRandomUpgradesRewardTypePassiveConfig _passivesConfig;
};

class MerchantConfig {
 public:
  AUTHORED(engine::None, _randomUpgradesConfig, _slotsConfig, _progressiveConfig)
  const MerchantRandomUpgradesConfig& RandomUpgradesConfig() const { return _randomUpgradesConfig; }
  const std::vector<MerchantSlotConfig>& SlotsConfig() const { return _slotsConfig; }
  // For the first merchant of a run, the second and so on.
  const std::vector<MerchantProgressiveConfig>& ProgressiveConfig() const { return _progressiveConfig; }

 private:
  MerchantRandomUpgradesConfig _randomUpgradesConfig;
  std::vector<MerchantSlotConfig> _slotsConfig;
  std::vector<MerchantProgressiveConfig> _progressiveConfig;
};

class AlchemistConfig {
 public:
  AUTHORED(engine::None, _hasSkillUpgrade, _hasAffixUpgrade, _hasAdditionalAffixSlot)
  bool HasSkillUpgrade() const { return _hasSkillUpgrade; }
  bool HasAffixUpgrade() const { return _hasAffixUpgrade; }
  bool HasAdditionalAffixSlot() const { return _hasAdditionalAffixSlot; }

 private:
  bool _hasSkillUpgrade = true, _hasAffixUpgrade = true, _hasAdditionalAffixSlot = true;
};

}  // namespace game
