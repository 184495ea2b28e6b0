#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/authored.h"
#include "engine/ordered_map.h"
#include "game/fighters/attribute_bonuses.h"

namespace game {

class GlobalUpgradesController;

// A lasting bonus outside of runs. Content holds it by the name of its type, wherever one is sold or given.
class AGlobalUpgradeConfig : public engine::AuthoredObject {
 public:
  virtual void ApplyTo(GlobalUpgradesController& upgrades) const = 0;
};
using GlobalUpgradePtr = std::shared_ptr<AGlobalUpgradeConfig>;

struct IdleRewardsUpgradeController {
  int MaxCapTimeIncreaseInPercents = 0;
  int RewardBoostTimeIncreaseInPercents = 0;
  int GlobalGenerationSpeedIncreaseInPercents = 0;
  engine::OrderedMap<std::string, int> SpecificRewardGenerationSpeedIncreaseInPercents;  // by item
};

struct CharactersUpgradeController {
  using BonusesOfCharacters = engine::OrderedMap<std::string, AttributeBonuses>;

  AttributeBonuses GlobalFlatAttributeUpgrades, GlobalPercentAttributesUpgrades;
  BonusesOfCharacters SpecificCharacterFlatAttributeUpgrades, SpecificCharacterPercentAttributeUpgrades;
  engine::OrderedMap<std::string, int> SpecificCharacterSkillLevel;
  std::vector<int> GlobalAdditionalAffixSlots;  // by index of the skill, once for each slot

  // Its own and those of everybody.
  AttributeBonuses GetCharacterFlatAttributeUpgrades(const std::string& characterId) const {
    return Sum(SpecificCharacterFlatAttributeUpgrades, characterId, GlobalFlatAttributeUpgrades);
  }
  AttributeBonuses GetCharacterPercentAttributeUpgrades(const std::string& characterId) const {
    return Sum(SpecificCharacterPercentAttributeUpgrades, characterId, GlobalPercentAttributesUpgrades);
  }

 private:
  static AttributeBonuses Sum(const BonusesOfCharacters& specific, const std::string& characterId,
                              const AttributeBonuses& global) {
    auto* own = specific.Find(characterId);
    AttributeBonuses sum = own ? *own : AttributeBonuses();
    for (const auto& [attribute, amount] : global) sum[attribute] += amount;
    return sum;
  }
};

struct RunMechanicsUpgradeController {
  bool CanSeeTreasureRooms = false;
};

struct PremiumPerksUpgradeController {
  bool HasAdRemoval = false;
};

// The sums of all lasting bonuses. They are never saved: whoever gave one gives it again after each start.
class GlobalUpgradesController : public engine::Object {
 public:
  IdleRewardsUpgradeController IdleRewards;
  CharactersUpgradeController Characters;
  RunMechanicsUpgradeController RunMechanics;
  PremiumPerksUpgradeController PremiumPerks;

  void ApplyGlobalUpgrades(const std::vector<GlobalUpgradePtr>& upgrades) {
    for (const auto& upgrade : upgrades)
      if (upgrade) upgrade->ApplyTo(*this);
  }
};

}  // namespace game
