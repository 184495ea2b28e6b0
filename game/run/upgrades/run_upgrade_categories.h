#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "game/core/chance/random_picks.h"
#include "game/core/texts/describable.h"
#include "game/run/upgrades/run_random_upgrades_config.h"
#include "game/save/run_records.h"

// What the choices between two rooms are drawn from.

namespace game {

// A skill or twin skill, a rune, a passive, or a run bonus.
using RunUpgrade = std::shared_ptr<IDescribableItem>;
using RunUpgrades = std::vector<RunUpgrade>;

// Those of one kind, such as all runes.
template <class Kind, class Items>
std::vector<Kind*> OnlyOfKind(const Items& items) {
  std::vector<Kind*> found;
  for (const auto& item : items)
    if (auto* wanted = dynamic_cast<Kind*>(item.get())) found.push_back(wanted);
  return found;
}

// How likely something is, as long as the run lasts: likelier each time when something else is picked, rarer
// when it is picked itself. Nothing bounds the odds; below 0 they count as 0.
class RunRandomUpgradesCategoryController {
 public:
  using Saved = SerializableRunRandomUpgradeCategoryState;

  explicit RunRandomUpgradesCategoryController(const ARunRandomUpgradesCategoryConfig& config,
                                               const Saved* saved = nullptr)
      : _config(&config), _currentOdds(saved ? saved->CurrentOdds : config.InitialOdds()) {}
  Saved ToSerializable() const { return {_currentOdds}; }

  int CurrentOdds() const { return _currentOdds; }
  void UpdateOdds(bool hasBeenPicked) {
    _currentOdds += hasBeenPicked ? -_config->OddsReductionIfPicked() : _config->OddsIncreaseIfNotPicked();
  }

 private:
  const ARunRandomUpgradesCategoryConfig* _config;
  int _currentOdds;
};

// Null when there is nothing to pick from.
template <class Category>
Category* PickByOdds(const std::vector<Category*>& candidates,
                     DeterministicRandom* stream = &DeterministicRandom::Loots) {
  auto odds = [](const auto* candidate) { return candidate->CurrentOdds(); };
  return candidates.empty() ? nullptr : RandomElementByWeight(candidates, odds, stream);
}
template <class Category>
void UpdateAllOdds(const std::vector<Category*>& categories, const Category* picked) {
  for (auto* category : categories) category->UpdateOdds(category == picked);
}

// A kind of upgrade, which draws one of its own.
class ARunRandomUpgradesRewardTypeController : public RunRandomUpgradesCategoryController {
 public:
  ARunRandomUpgradesRewardTypeController(const ARunRandomUpgradesCategoryConfig& config, const Saved* saved)
      : RunRandomUpgradesCategoryController(config, saved), _isBlocked(config.BlockCategory()) {}
  virtual ~ARunRandomUpgradesRewardTypeController() = default;

  // Whether it can ever give something of this rarity, and whether it can add to these choices now.
  bool IsValidForRarity(RarityBaseEnum selectedRarity) const {
    return !_isBlocked && ComesAt(selectedRarity);
  }
  bool CanBeSelected(RarityBaseEnum selectedRarity, const RunUpgrades& alreadySelectedUpgrades) const {
    return IsValidForRarity(selectedRarity) && CanAddTo(alreadySelectedUpgrades, selectedRarity);
  }
  // Only while it can be selected.
  virtual RunUpgrade GetRandomUpgrade(RarityBaseEnum selectedRarity,
                                      const RunUpgrades& alreadySelectedUpgrades) = 0;

 private:
  bool _isBlocked;

  virtual bool ComesAt(RarityBaseEnum rarity) const = 0;
  virtual bool CanAddTo(const RunUpgrades& chosen, RarityBaseEnum rarity) const = 0;
};

// One that asks its own config while it draws.
template <class Config>
class ConfiguredRewardTypeController : public ARunRandomUpgradesRewardTypeController {
 public:
  explicit ConfiguredRewardTypeController(const Config& config, const Saved* saved = nullptr)
      : ARunRandomUpgradesRewardTypeController(config, saved), _config(&config) {}

 protected:
  const Config* _config;
};

}  // namespace game
