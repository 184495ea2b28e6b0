#pragma once

#include <optional>
#include <vector>

#include "game/core/engine_types.h"
#include "game/run/upgrades/run_upgrade_categories.h"

// What the player fights with, as a run offers it: never what the player has, never twice in one set.

namespace game {

class AffixConfig;
class BiElemConfig;
class PassiveConfig;
class SkillCore;

class RunRandomUpgradesRewardTypeSkillController : public ARunRandomUpgradesRewardTypeController {
 public:
  explicit RunRandomUpgradesRewardTypeSkillController(const RunRandomUpgradesRewardTypeSkillConfig& config,
                                                      const Saved* saved = nullptr)
      : ARunRandomUpgradesRewardTypeController(config, saved) {}

  std::vector<Ref<SkillCore>> GetValidSkills(RarityBaseEnum selectedRarity,
                                             const RunUpgrades& alreadySelectedUpgrades) const;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override;
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

// The rules by which the school of a rune or passive is found. Each has odds of its own.
class RewardSchoolRules {
 public:
  struct Rule : RunRandomUpgradesCategoryController {
    Rule(const RunRandomUpgradesSchoolConfig& config, const Saved* saved)
        : RunRandomUpgradesCategoryController(config, saved), RewardSchool(config.RewardSchool()) {}
    game::RewardSchool RewardSchool;
  };

  RewardSchoolRules(const std::vector<RunRandomUpgradesSchoolConfig>& configs,
                    const SerializableRunRandomUpgradeCategories* saved);
  SerializableRunRandomUpgradeCategories ToSerializable() const;

  // Moves the odds of all. None when no rule is a candidate.
  template <class IsCandidate>
  std::optional<RewardSchool> Pick(IsCandidate isCandidate) {
    std::vector<Rule*> all, candidates;
    for (auto& rule : _rules) {
      all.push_back(&rule);
      if (isCandidate(rule.RewardSchool)) candidates.push_back(&rule);
    }
    const auto* picked = PickByOdds(candidates);
    UpdateAllOdds(all, picked);
    return picked ? std::optional(picked->RewardSchool) : std::nullopt;
  }

 private:
  std::vector<Rule> _rules;
};

class RunRandomUpgradesRewardTypeAffixController : public ARunRandomUpgradesRewardTypeController {
 public:
  using SavedAffixes = SerializableRunRandomUpgradeRewardTypeAffixState;
  explicit RunRandomUpgradesRewardTypeAffixController(const RunRandomUpgradesRewardTypeAffixConfig& config,
                                                      const SavedAffixes* saved = nullptr);
  SavedAffixes ToSerializable() const;

  RewardSchoolRules Schools;

  // What isn't Rare needs a Rare one of its school in the player's sequence.
  std::vector<Ref<AffixConfig>> GetValidAffixes(RarityBaseEnum selectedRarity,
                                                const RunUpgrades& alreadySelectedUpgrades) const;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;
  // Moves no odds. Null when the rule leaves nothing.
  RunUpgrade GetRandomAffixForRewardSchool(RarityBaseEnum selectedRarity,
                                           const RunUpgrades& alreadySelectedUpgrades,
                                           RewardSchool rewardSchool) const;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override;
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

// Of schools that are in the player's sequence, and Epic.
class RunRandomUpgradesRewardTypePassiveController : public ARunRandomUpgradesRewardTypeController {
 public:
  using SavedPassives = SerializableRunRandomUpgradeRewardTypePassiveState;
  explicit RunRandomUpgradesRewardTypePassiveController(
      const RunRandomUpgradesRewardTypePassiveConfig& config, const SavedPassives* saved = nullptr);
  SavedPassives ToSerializable() const;

  RewardSchoolRules Schools;

  std::vector<School> GetValidSchools(const RunUpgrades& alreadySelectedUpgrades) const;
  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  const RunRandomUpgradesRewardTypePassiveConfig* _config;

  bool ComesAt(RarityBaseEnum rarity) const override { return rarity == RarityBaseEnum::Epic; }
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

// Twin skills: Legendary, and one in a set.
class RunRandomUpgradesRewardTypeBiElemController
    : public ConfiguredRewardTypeController<RunRandomUpgradesRewardTypeBiElemConfig> {
 public:
  using ConfiguredRewardTypeController::ConfiguredRewardTypeController;

  RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                              const RunUpgrades& alreadySelectedUpgrades) override;

 private:
  bool ComesAt(RarityBaseEnum rarity) const override { return rarity == RarityBaseEnum::Legendary; }
  bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const override;
};

// As they are offered: nobody has them yet, so nothing of them is instantiated. Null for none.
RunUpgrade UpgradeWith(const Ref<SkillCore>& skill);
RunUpgrade UpgradeWith(const Ref<AffixConfig>& affix);
RunUpgrade UpgradeWith(const Ref<PassiveConfig>& passive);
RunUpgrade UpgradeWith(const Ref<BiElemConfig>& biElem);

}  // namespace game
