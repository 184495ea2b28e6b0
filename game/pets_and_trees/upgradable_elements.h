#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/text/localized_text.h"
#include "game/core/tables/identified_config.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/rewards.h"

namespace game {

// Something that the player improves between runs: a character, or the runes of all schools.
class ElementProgressionConfig : public IdentifiedConfig, public INamedItem {
 public:
  AUTHORED(IdentifiedConfig, _name, AnalyticsName)
  std::string Name() const override { return _name.Text(); }
  std::string AnalyticsName;

 private:
  engine::LocalizedText _name;
};

enum class UpgradeIconType { Basic = 0, Unlock = 1, Improve = 2 };
enum class UpgradeStatus { Purchased = 0, CanBePurchased = 1, CannotBePurchased = 2 };

struct PurchasableUpgrade {
  AUTHORED(engine::None, Id, IconType, PurchaseCurrency, PurchaseCost, Upgrade)
  std::string Id;  // no other in any tree has it
  UpgradeIconType IconType = UpgradeIconType::Basic;
  Ref<InventoryItemResourceConfig> PurchaseCurrency;
  int PurchaseCost = 0;
  GlobalUpgradePtr Upgrade;
};
struct UpgradeStepConfig {
  AUTHORED(engine::None, Upgrades)
  std::vector<PurchasableUpgrade> Upgrades;
};

// What the player has of such a thing.
template <class TConfig>
class ElementProgressionController : public engine::Object {
 public:
  explicit ElementProgressionController(Ref<TConfig> config) : Config(std::move(config)) {}
  const Ref<TConfig> Config;

  const std::string& Id() const { return Config->Id(); }
  std::string Name() const { return Config->Name(); }
  const std::string& AnalyticsName() const { return Config->AnalyticsName; }
  virtual std::vector<const PurchasableUpgrade*> AllUpgrades() const = 0;
};

struct StepCostConfig {
  AUTHORED(engine::None, StepUpCost, FirstCurrencyBaseLevelUpCost, SecondCurrencyLevelUpCost)
  int StepUpCost = 0, FirstCurrencyBaseLevelUpCost = 0, SecondCurrencyLevelUpCost = 0;
};

// What levels cost that come in steps: after the last level of a step there is a price for the next one. Each
// level costs more of the first currency than the one before, by as much as its step says.
class StepUpgradesCostConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, StepUpCurrency, LevelsAmountPerStep, LevelUpFirstCurrency, LevelUpSecondCurrency,
           FirstCurrencyBaseLevelUpCost, StepsCostConfig)
  Ref<InventoryItemResourceConfig> StepUpCurrency, LevelUpFirstCurrency, LevelUpSecondCurrency;
  int LevelsAmountPerStep = 1;
  int FirstCurrencyBaseLevelUpCost = 0;
  std::vector<StepCostConfig> StepsCostConfig;

  int StepsAmount() const { return static_cast<int>(StepsCostConfig.size()); }
  int TotalLevelsAmount() const { return StepsAmount() * LevelsAmountPerStep; }

  // Of the level after this one, in both currencies. Behind the last step there is nothing to buy.
  std::optional<std::vector<ResourcesCostConfig>> GetLevelUpCost(int step, int level) const;
  std::optional<std::vector<ResourcesCostConfig>> GetLevelUpCost(int totalLevel) const {
    return GetLevelUpCost(totalLevel / LevelsAmountPerStep, totalLevel % LevelsAmountPerStep);
  }
  std::optional<ResourcesCostConfig> GetStepUpCost(int step) const;  // to leave it
  std::pair<int, int> GetTotalLevelUpCost(int totalLevel) const;     // of all levels up to it

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

namespace StepUpgradesUtils {
// The price of a step may be paid in another resource.
bool CanStepUp(const StepUpgradesCostConfig& costs, int step, int level,
               const Ref<InventoryItemResourceConfig>& overridingResource = {});
bool CanLevelUp(const StepUpgradesCostConfig& costs, int step, int level);
bool CanStarUpOrLevelUp(const StepUpgradesCostConfig& costs, int step, int level,
                        const Ref<InventoryItemResourceConfig>& overridingResource = {});
}  // namespace StepUpgradesUtils

}  // namespace game
