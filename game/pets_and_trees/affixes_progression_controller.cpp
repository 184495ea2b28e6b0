#include "game/pets_and_trees/affixes_progression_controller.h"

#include <algorithm>
#include <set>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/app/analytics_manager.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/global_upgrade_configs.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/save/guild_records.h"

namespace game {

using namespace engine;

REGISTER_TYPE(TechTreeConfig);
REGISTER_TYPE(AffixesProgressionConfig);

namespace {
void Append(std::vector<const PurchasableUpgrade*>& all, const TechTreeConfig& tree) {
  for (const auto& step : tree.UpgradeSteps)
    for (const auto& upgrade : step.Upgrades) all.push_back(&upgrade);
}
ResourcesCostConfig PriceOf(const PurchasableUpgrade& upgrade) {
  return {upgrade.PurchaseCurrency, upgrade.PurchaseCost};
}
}  // namespace

// One school.

TechTreeController::TechTreeController(Ref<TechTreeConfig> config, const SerializableTechTreeState* saved,
                                       OnUpgradePurchased onUpgradePurchased)
    : _config(std::move(config)), _onUpgradePurchased(std::move(onUpgradePurchased)) {
  if (saved) PurchasedUpgrades = saved->PurchasedUpgrades;
  for (const auto* upgrade : AllUpgrades())
    if (IsPurchased(*upgrade)) Managers::Progression->GlobalUpgrades->ApplyGlobalUpgrades({upgrade->Upgrade});
}

SerializableTechTreeState TechTreeController::ToSerializable() const { return {PurchasedUpgrades}; }

std::vector<const PurchasableUpgrade*> TechTreeController::AllUpgrades() const {
  std::vector<const PurchasableUpgrade*> all;
  Append(all, *_config);
  return all;
}

bool TechTreeController::IsPurchased(const PurchasableUpgrade& upgrade) const {
  return Contains(PurchasedUpgrades, upgrade.Id);
}

int TechTreeController::GetCurrentStepIndex() const {
  const auto& steps = _config->UpgradeSteps;
  auto current = std::ranges::find_if_not(steps, [this](const auto& step) {
    return std::ranges::all_of(step.Upgrades, [this](const auto& upgrade) { return IsPurchased(upgrade); });
  });
  return static_cast<int>(current - steps.begin());
}

const UpgradeStepConfig* TechTreeController::CurrentStepConfig() const {
  int step = GetCurrentStepIndex();
  return step < std::ssize(_config->UpgradeSteps) ? &_config->UpgradeSteps[step] : nullptr;
}

bool TechTreeController::CanUpgradeBePurchased(const PurchasableUpgrade& upgrade) const {
  const auto* step = CurrentStepConfig();
  return step && Contains(step->Upgrades, upgrade.Id, &PurchasableUpgrade::Id) && !IsPurchased(upgrade);
}

UpgradeStatus TechTreeController::GetUpgradeStatus(const PurchasableUpgrade& upgrade) const {
  if (IsPurchased(upgrade)) return UpgradeStatus::Purchased;
  return CanUpgradeBePurchased(upgrade) ? UpgradeStatus::CanBePurchased : UpgradeStatus::CannotBePurchased;
}

bool TechTreeController::CanCurrentUpgradeBePurchasedAndEnoughCurrency() const {
  const auto* step = CurrentStepConfig();
  if (!step) return false;
  auto open =
      std::ranges::find_if_not(step->Upgrades, [this](const auto& upgrade) { return IsPurchased(upgrade); });
  return Managers::Progression->Inventory->HasEnoughCurrency(PriceOf(*open));
}

void TechTreeController::PurchaseUpgrade(const PurchasableUpgrade& upgrade) {
  auto& progression = *Managers::Progression;
  if (!CanUpgradeBePurchased(upgrade) || !progression.Inventory->HasEnoughCurrency(PriceOf(upgrade))) return;
  progression.GlobalUpgrades->ApplyGlobalUpgrades({upgrade.Upgrade});
  PurchasedUpgrades.push_back(upgrade.Id);
  progression.Inventory->UpdateItemAmount(PriceOf(upgrade), false);  // last: red dots ask what is left to buy
  if (_onUpgradePurchased) _onUpgradePurchased(upgrade, GetCurrentStepIndex());
}

void TechTreeController::DevCheatPurchaseAllUpgrades() {
  for (const auto* upgrade : AllUpgrades()) {
    if (!CanUpgradeBePurchased(*upgrade)) continue;
    Managers::Progression->Inventory->UpdateItemAmount(upgrade->PurchaseCurrency->Id(), upgrade->PurchaseCost,
                                                       false);
    PurchaseUpgrade(*upgrade);
  }
}

// What there is.

std::vector<Ref<AffixConfig>> AffixesProgressionConfig::GetSchoolsAffixes(
    const std::vector<School>& schools) const {
  std::vector<Ref<AffixConfig>> affixes;
  for (const auto& entry : _affixesBySchools)
    if (Contains(schools, entry.School))
      affixes.insert(affixes.end(), entry.Affixes.begin(), entry.Affixes.end());
  return affixes;
}

Ref<TechTreeConfig> AffixesProgressionConfig::GetSchoolTechTree(School school) const {
  auto own = std::ranges::find(_affixesBySchools, school, &AffixesAndUpgradesBySchool::School);
  return own == _affixesBySchools.end() ? Ref<TechTreeConfig>() : own->TechTreeConfig;
}

std::vector<const PurchasableUpgrade*> AffixesProgressionConfig::GetAllSchoolsUpgradeSteps() const {
  std::vector<const PurchasableUpgrade*> all;
  for (const auto& entry : _affixesBySchools) Append(all, *entry.TechTreeConfig);
  return all;
}

void AffixesProgressionConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  std::set<School> schools;
  for (const auto& entry : _affixesBySchools) {
    std::string name(NameOf(entry.School));
    if (!schools.insert(entry.School).second) tell(name + " stands there twice");
    if (!entry.TechTreeConfig) return tell(name + " has no tree");
    for (const auto& affix : entry.Affixes)
      if (affix && affix->School() != entry.School) tell(affix->Id() + " isn't of the school " + name);
  }
  std::set<std::string> ids;
  for (const auto* upgrade : GetAllSchoolsUpgradeSteps()) {
    if (upgrade->Id.empty() || !ids.insert(upgrade->Id).second)
      tell("no other upgrade may have the id '" + upgrade->Id + "'");
    if (!upgrade->Upgrade || !upgrade->PurchaseCurrency || upgrade->PurchaseCost < 1)
      tell(upgrade->Id + " needs something to give and a price");
  }
}

// All schools. Their purchases lie together in the save, and each tree takes only its own.

AffixesProgressionController::AffixesProgressionController(const SerializableAffixesState* saved,
                                                           Ref<AffixesProgressionConfig> config)
    : ElementProgressionController(std::move(config)) {
  auto onPurchase = [](const PurchasableUpgrade& upgrade, int newStepIndex) {
    Managers::Analytics->OnUpgradePurchased("affixes", newStepIndex, upgrade.Id,
                                            upgrade.PurchaseCurrency->AnalyticsName(), upgrade.PurchaseCost);
    Managers::Progression->UpdatePlayerAttributes();
  };
  for (const auto& entry : Config->AffixesBySchools())
    TechTrees.Set(entry.School, std::make_shared<TechTreeController>(
                                    entry.TechTreeConfig, saved ? &saved->TechTree : nullptr, onPurchase));
}

SerializableAffixesState AffixesProgressionController::ToSerializable() const {
  std::vector<SerializableTechTreeState> trees;
  for (const auto& [school, tree] : TechTrees) trees.push_back(tree->ToSerializable());
  return SerializableAffixesState::Merge(trees);
}

std::vector<const PurchasableUpgrade*> AffixesProgressionController::AllUpgrades() const {
  return Config->GetAllSchoolsUpgradeSteps();
}

std::vector<Ref<AffixConfig>> AffixesProgressionController::GetCurrentAvailableAffixes() const {
  return Config->GetSchoolsAffixes(Managers::Progression->SchoolsConfig()->AvailableSchools());
}

int AffixesProgressionController::GetCurrentPowerLevel() const {
  std::set<std::string> purchased;
  for (const auto& [school, tree] : TechTrees)
    purchased.insert(tree->PurchasedUpgrades.begin(), tree->PurchasedUpgrades.end());
  int power = 0;
  for (const auto* upgrade : AllUpgrades())
    if (auto* percent =
            dynamic_cast<const GlobalPercentAttributeCharactersUpgradeConfig*>(upgrade->Upgrade.get());
        percent && purchased.contains(upgrade->Id))
      power += Truncated(percent->IncreaseAmount());
  return power;
}

void AffixesProgressionController::DevCheatPurchaseAllUpgrades() {
  for (const auto& [school, tree] : TechTrees) tree->DevCheatPurchaseAllUpgrades();
}

}  // namespace game
