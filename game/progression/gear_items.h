#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "game/progression/gear_configs.h"

namespace game {

// What levels cost: those of gear places and of pet places.
class ProgressionLevelUpCostConfig : public engine::Asset {
 public:
  Ref<InventoryItemResourceConfig> CommonLevelUpResource;

  virtual std::pair<int, int> GetCostForLevel(int level) const = 0;  // common and specific; -1 for none
  virtual std::vector<ResourcesCostConfig> GetCostForLevel(
      int level, const Ref<InventoryItemResourceConfig>& specificResource) const = 0;
  virtual std::pair<int, int> GetTotalCostForLevel(int level) const = 0;
  virtual int GetTotalSpecificResourceCost() const = 0;
  virtual int GetMaxLevel() const = 0;
};

// A piece of gear that the player owns.
class InventoryItemGearController : public AInventoryItemController<InventoryItemGearConfig>,
                                    public IDescribableGear {
 public:
  using AInventoryItemController::AInventoryItemController;

  std::string InstanceId;
  AttributeTypeBaseEnum MainAttribute{};
  std::vector<AttributeTypeBaseEnum> SecondaryAttributes, PolishAttributes;

  virtual int MaxLevel() const = 0;
  virtual void SetLocked(bool isLocked) = 0;
  virtual void RerollAllSecondaryAttributes() = 0;
  virtual void RerollSingleSecondaryAttribute(int index) = 0;  // of the secondary ones, then of the polish
  virtual bool ImproveRarity() = 0;
  virtual void ChangeConfig(const Ref<InventoryItemGearConfig>& config) = 0;
  virtual void GenerateAttributes() = 0;
  virtual SerializableGearState ToSerializable() const = 0;
};
using GearPtr = std::shared_ptr<InventoryItemGearController>;

}  // namespace game
