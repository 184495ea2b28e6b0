#pragma once

#include <array>
#include <vector>

#include "game/core/terms/school.h"
#include "game/run/upgrades/run_upgrade_categories.h"

namespace game {

// The kinds of run bonuses.

class RunRandomUpgradesRunBonusAttributeController : public ARunRandomUpgradesRewardTypeController {
 public:
  using ARunRandomUpgradesRewardTypeController::ARunRandomUpgradesRewardTypeController;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override;
  bool CanAddTo(const RunUpgrades&, RarityBaseEnum) const override { return true; }
};

class RunRandomUpgradesRunBonusSchoolDamageController
    : public ConfiguredRewardTypeController<RunRandomUpgradesRunBonusSchoolDamageConfig> {
 public:
  using ConfiguredRewardTypeController::ConfiguredRewardTypeController;

  // Those that count in the run and have no bonus yet.
  std::vector<School> GetValidSchools(const RunUpgrades& alreadySelectedUpgrades) const;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override;
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

// A better place for a skill or for a rune.
class RunRandomUpgradesRunBonusSlotUpgradeController
    : public ConfiguredRewardTypeController<RunRandomUpgradesRunBonusSlotUpgradeConfig> {
 public:
  using ConfiguredRewardTypeController::ConfiguredRewardTypeController;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool HasEnoughSkills() const;
  bool HasEnoughRunes() const;
  bool ComesAt(RarityBaseEnum rarity) const override { return rarity == _config->Rarity(); }
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

class RunRandomUpgradesRunBonusAddAffixSlotController
    : public ConfiguredRewardTypeController<RunRandomUpgradesRunBonusAddAffixSlotConfig> {
 public:
  using ConfiguredRewardTypeController::ConfiguredRewardTypeController;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override { return rarity == _config->Rarity(); }
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

class RunRandomUpgradesRunBonusHealController : public ARunRandomUpgradesRewardTypeController {
 public:
  using ARunRandomUpgradesRewardTypeController::ARunRandomUpgradesRewardTypeController;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override;
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

// Picks one of them. Its own odds are saved, but nothing picks by them.
class RunRandomUpgradesRewardTypeRunBonusController : public ARunRandomUpgradesRewardTypeController {
 public:
  using SavedBonuses = SerializableRunRandomUpgradeRunBonusState;
  explicit RunRandomUpgradesRewardTypeRunBonusController(
      const RunRandomUpgradesRewardTypeRunBonusConfig& config, const SavedBonuses* saved = nullptr);
  SavedBonuses ToSerializable() const;

  RunRandomUpgradesRunBonusAttributeController Attributes;
  RunRandomUpgradesRunBonusSchoolDamageController SchoolDamages;
  RunRandomUpgradesRunBonusSlotUpgradeController SlotUpgrade;
  RunRandomUpgradesRunBonusAddAffixSlotController AddAffixSlot;
  RunRandomUpgradesRunBonusHealController Heal;

  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  std::array<const ARunRandomUpgradesRewardTypeController*, 5> RunBonuses() const {
    return {&Attributes, &SchoolDamages, &SlotUpgrade, &AddAffixSlot, &Heal};
  }
  std::array<ARunRandomUpgradesRewardTypeController*, 5> RunBonuses() {
    return {&Attributes, &SchoolDamages, &SlotUpgrade, &AddAffixSlot, &Heal};
  }

  bool ComesAt(RarityBaseEnum rarity) const override;
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

}  // namespace game
