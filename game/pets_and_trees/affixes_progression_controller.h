#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/core/terms/school.h"
#include "game/pets_and_trees/upgradable_elements.h"

namespace game {

class AffixConfig;
struct SerializableAffixesState;
struct SerializableTechTreeState;

class TechTreeConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, UpgradeSteps)
  std::vector<UpgradeStepConfig> UpgradeSteps;
};

// What one school sells, step by step: the next opens when the last is bought whole.
class TechTreeController {
 public:
  using OnUpgradePurchased = std::function<void(const PurchasableUpgrade& upgrade, int newStepIndex)>;
  TechTreeController(Ref<TechTreeConfig> config, const SerializableTechTreeState* saved,
                     OnUpgradePurchased onUpgradePurchased);
  SerializableTechTreeState ToSerializable() const;

  std::vector<std::string> PurchasedUpgrades;  // after a start also those of other schools

  const Ref<TechTreeConfig>& Config() const { return _config; }
  std::vector<const PurchasableUpgrade*> AllUpgrades() const;

  int GetCurrentStepIndex() const;                     // the number of steps when all are bought
  const UpgradeStepConfig* CurrentStepConfig() const;  // null then
  bool CanUpgradeBePurchased(const PurchasableUpgrade& upgrade) const;  // if one can pay for it
  UpgradeStatus GetUpgradeStatus(const PurchasableUpgrade& upgrade) const;
  bool CanCurrentUpgradeBePurchasedAndEnoughCurrency() const;  // the first one that is open
  void PurchaseUpgrade(const PurchasableUpgrade& upgrade);
  void DevCheatPurchaseAllUpgrades();

 private:
  Ref<TechTreeConfig> _config;
  OnUpgradePurchased _onUpgradePurchased;

  bool IsPurchased(const PurchasableUpgrade& upgrade) const;
};

struct AffixesAndUpgradesBySchool {
  AUTHORED(engine::None, School, Affixes, TechTreeConfig)
  game::School School{};
  std::vector<Ref<AffixConfig>> Affixes;
  Ref<game::TechTreeConfig> TechTreeConfig;
};

// The runes of each school, and its tree.
class AffixesProgressionConfig : public ElementProgressionConfig {
 public:
  AUTHORED(ElementProgressionConfig, _affixesBySchools)
  const std::vector<AffixesAndUpgradesBySchool>& AffixesBySchools() const { return _affixesBySchools; }

  std::vector<Ref<AffixConfig>> GetSchoolsAffixes(const std::vector<School>& schools) const;
  Ref<TechTreeConfig> GetSchoolTechTree(School school) const;  // none for a school without one
  std::vector<const PurchasableUpgrade*> GetAllSchoolsUpgradeSteps() const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<AffixesAndUpgradesBySchool> _affixesBySchools;
};

class AffixesProgressionController : public ElementProgressionController<AffixesProgressionConfig> {
 public:
  AffixesProgressionController(const SerializableAffixesState* saved, Ref<AffixesProgressionConfig> config);
  SerializableAffixesState ToSerializable() const;

  engine::OrderedMap<School, std::shared_ptr<TechTreeController>> TechTrees;

  std::vector<const PurchasableUpgrade*> AllUpgrades() const override;
  std::vector<Ref<AffixConfig>> GetCurrentAvailableAffixes() const;  // of the schools open now
  int GetCurrentPowerLevel() const;
  void DevCheatPurchaseAllUpgrades();
};

}  // namespace game
