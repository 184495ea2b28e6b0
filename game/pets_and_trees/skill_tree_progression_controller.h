#pragma once

#include <string>
#include <vector>

#include "engine/event.h"
#include "game/pets_and_trees/upgradable_elements.h"

namespace game {

struct SerializableSkillTreeProgressionState;

struct SkillTreeProgressionUpgrade {
  AUTHORED(engine::None, Id, Currency, Cost, Upgrade)
  std::string Id;  // no other in the tree has it
  Ref<InventoryItemResourceConfig> Currency;
  int Cost = 0;
  GlobalUpgradePtr Upgrade;
};

enum class SkillTreeUpgradePosition { Top = 0, Middle = 1, Bottom = 2 };
enum class SkillTreeUpgradeState {
  Locked = 0,
  Available = 1,    // but too dear
  Purchasable = 2,  // and affordable
  Purchased = 3
};

// The stairs: flights that open with the player's rank, with up to three upgrades on each step.
class SkillTreeProgressionConfig : public engine::Asset {};

class SkillTreeProgressionController : public engine::Object {
 public:
  using Upgrade = SkillTreeProgressionUpgrade;

  std::vector<std::string> PurchasedUpgrades;  // in the order of purchase

  virtual SkillTreeUpgradeState GetUpgradeState(const Upgrade& upgrade) const = 0;
  virtual SkillTreeUpgradeState GetUpgradeState(const Upgrade& upgrade, int tier, int step,
                                                SkillTreeUpgradePosition position) const = 0;
  virtual void PurchaseUpgrade(const Upgrade& upgrade) = 0;
  virtual bool HasUpgradeToPurchase() const = 0;
  virtual bool HasUpgradeAvailable() const = 0;
  virtual void DevCheatPurchaseAllUpgradesUntilAscensionLevel(int tiers, bool useResources) = 0;
  virtual int GetCurrentPowerLevel() const = 0;

  virtual SerializableSkillTreeProgressionState ToSerializable() const = 0;
};

}  // namespace game
