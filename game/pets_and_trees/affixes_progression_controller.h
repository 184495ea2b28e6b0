#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/combat/school.h"
#include "game/pets_and_trees/upgradable_elements.h"

namespace game {

class AffixConfig;
struct SerializableAffixesState;

// What one school sells, step by step: the next opens when the last is bought whole.
class TechTreeController {
 public:
  virtual ~TechTreeController() = default;
  std::vector<std::string> PurchasedUpgrades;  // after a start also those of other schools

  virtual int GetCurrentStepIndex() const = 0;                     // the number of steps when all are bought
  virtual const UpgradeStepConfig* CurrentStepConfig() const = 0;  // null then
  virtual UpgradeStatus GetUpgradeStatus(const PurchasableUpgrade& upgrade) const = 0;
  virtual bool CanCurrentUpgradeBePurchasedAndEnoughCurrency() const = 0;
  virtual void PurchaseUpgrade(const PurchasableUpgrade& upgrade) = 0;
};

// The runes of each school, and its tree.
class AffixesProgressionConfig : public ElementProgressionConfig {};

class AffixesProgressionController : public engine::Object {
 public:
  engine::OrderedMap<School, std::shared_ptr<TechTreeController>> TechTrees;

  virtual std::vector<Ref<AffixConfig>> GetCurrentAvailableAffixes() const = 0;  // of the schools open now
  virtual int GetCurrentPowerLevel() const = 0;
  virtual void DevCheatPurchaseAllUpgrades() = 0;

  virtual SerializableAffixesState ToSerializable() const = 0;
};

}  // namespace game
