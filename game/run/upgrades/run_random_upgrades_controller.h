#pragma once

#include <vector>

#include "game/run/upgrades/run_bonus_category.h"
#include "game/run/upgrades/sequence_element_categories.h"

namespace game {

// Draws the choices between two rooms. All of one set have the same rarity. The odds and the rerolls last as
// long as the run, and are saved with it.
class RunRandomUpgradesController {
 public:
  using Saved = SerializableRunRandomUpgradesState;

  // What was added to the config since the run was saved starts with its first odds.
  explicit RunRandomUpgradesController(const RunRandomUpgradesConfig& config, const Saved* saved = nullptr);
  Saved ToSerializable() const;

  const RunRandomUpgradesConfig& Config() const { return *_config; }
  int RemainingRerolls;
  // Of those in the current room, counted from 0. Whoever comes back to it is offered the new set at once.
  std::vector<int> RerolledOffers;
  bool IsOfferRerolled() const;  // the latest one
  void LeaveRoom();

  // May hold fewer than were meant, and nothing at all.
  RunUpgrades GenerateRunRandomUpgrades(RandomRunUpgradeCategory category);
  // In place of a set of this rarity. Whoever asks has seen that a reroll is left.
  RunUpgrades GenerateRerolledRunRandomUpgrades(RandomRunUpgradeCategory category,
                                                RarityBaseEnum selectedRarity, int lootAmount);
  // In this order. What can't be had is left out.
  RunUpgrades GenerateForcedRunRandomUpgrades(
      const std::vector<ForcedRandomRunUpgradeConfig>& forcedRandomRunUpgrades);

 private:
  struct Rarity : RunRandomUpgradesCategoryController {
    Rarity(const RunRandomUpgradesRarityConfig& config, const SerializableRunRandomUpgradeCategories* saved);
    const RunRandomUpgradesRarityConfig* Config;
  };
  using Rarities = std::vector<Rarity>;

  const RunRandomUpgradesConfig* _config;
  int _offer = -1;  // the latest in the current room
  Rarities _sequenceElementRarities, _runBonusRarities;
  RunRandomUpgradesRewardTypeSkillController _skills;
  RunRandomUpgradesRewardTypeAffixController _affixes;
  RunRandomUpgradesRewardTypePassiveController _passives;
  RunRandomUpgradesRewardTypeBiElemController _biElems;
  RunRandomUpgradesRewardTypeRunBonusController _runBonuses;

  using RewardTypes = std::vector<ARunRandomUpgradesRewardTypeController*>;
  RewardTypes RewardTypesOf(RandomRunUpgradeCategory category);
  Rarities& GetRarityControllers(RandomRunUpgradeCategory category);
  // Null when no rarity has anything to give.
  const RunRandomUpgradesRarityConfig* SelectRarityAndUpdateOdds(RandomRunUpgradeCategory category);
  int GetLootChoicesAmount(const RunRandomUpgradesRarityConfig& rarity) const;
  RunUpgrades Draw(RandomRunUpgradeCategory category, RarityBaseEnum selectedRarity, int lootAmount);
  RunUpgrades SelectLootsAndUpdateOdds(RarityBaseEnum selectedRarity, int lootAmount);
  RunUpgrades SelectRunBonuses(RarityBaseEnum selectedRarity, int lootAmount);
  // Null when it can't be had.
  RunUpgrade TryCreateForcedRunRandomUpgrade(const ForcedRandomRunUpgradeConfig& forcedRandomRunUpgrade,
                                             const RunUpgrades& forcedUpgrades);
};

}  // namespace game
