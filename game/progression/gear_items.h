#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "game/progression/gear_configs.h"
#include "game/progression/inventory_controller.h"

namespace game {

// What levels cost: those of gear places and of pet places.
class ProgressionLevelUpCostConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, CommonLevelUpResource, _rangesConfig)
  Ref<InventoryItemResourceConfig> CommonLevelUpResource;

  // Of one level: common and specific resource. Both are -1 for a level that can't be bought.
  std::pair<int, int> GetCostForLevel(int level) const;
  std::vector<ResourcesCostConfig> GetCostForLevel(
      int level, const Ref<InventoryItemResourceConfig>& specificResource) const;
  std::pair<int, int> GetTotalCostForLevel(int level) const;  // of all levels up to it
  int GetTotalSpecificResourceCost() const;
  int GetMaxLevel() const;  // how many levels have a price
  bool IsForSale(int level) const { return RangeOf(level) != nullptr; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::vector<ProgressionLevelUpCostForRangeConfig> _rangesConfig;  // of two for one level the later counts
  const ProgressionLevelUpCostForRangeConfig* RangeOf(int level) const;
};

// A piece of gear that the player owns. Its level is that of its place, as far as its rarity allows.
class InventoryItemGearController : public AInventoryItemController<InventoryItemGearConfig>,
                                    public IDescribableGear {
 public:
  using AttributeList = std::vector<AttributeTypeBaseEnum>;

  InventoryItemGearController(const Ref<InventoryItemGearConfig>& config, Ref<GearRarityConfig> gearRarity);
  explicit InventoryItemGearController(const PreGeneratedInventoryItemGearConfig& fixed);
  InventoryItemGearController(const Ref<InventoryItemGearConfig>& config, const SerializableGearState& saved);
  SerializableGearState ToSerializable() const;

  std::string InstanceId;
  AttributeTypeBaseEnum MainAttribute{};
  AttributeList SecondaryAttributes, PolishAttributes;

  RarityBaseEnum Rarity() const override { return _gearRarity->Rarity; }
  Ref<engine::Sprite> Background() const override { return AInventoryItemController::Background(); }
  int CurrentLevel() const override;
  int MaxLevel() const { return _gearRarity->MaxLevel; }
  Ref<GearSlotConfig> Slot() const override { return Config->Slot; }
  Ref<GearSetConfig> Set() const override { return Config->Set; }
  Ref<GearRarityConfig> GearRarity() const override { return _gearRarity; }
  bool IsLocked() const override { return _isLocked; }
  void SetLocked(bool isLocked) { _isLocked = isLocked; }

  Attribute GetMainAttribute(int level) const override;
  std::vector<Attribute> GetSecondaryAttributes() const override;
  std::vector<Attribute> GetPolishAttributes() const override;

  // Paid for here. Where nothing else could come out, nothing is paid.
  void RerollAllSecondaryAttributes();
  void RerollSingleSecondaryAttribute(int index);  // of the secondary ones, then of the polish

  bool ImproveRarity();  // what merging three gives; false for the highest
  void ChangeConfig(const Ref<InventoryItemGearConfig>& config) { Config = config; }
  void GenerateAttributes();

  friend bool operator==(const InventoryItemGearController& a, const InventoryItemGearController& b) {
    return a.InstanceId == b.InstanceId;
  }

 private:
  Ref<GearRarityConfig> _gearRarity;
  bool _isLocked = false;

  void GenerateSecondaryAttribute(const GearAttributesPoolConfig& pool, AttributeList& list, int amount);
  void GenerateFurtherAttributes(const GearRarityConfig& rarity);
  Ref<InventoryItemGearConfig> DrawModelFor(const GearRarityConfig& rarity) const;
};
using GearPtr = std::shared_ptr<InventoryItemGearController>;

// Models without a set are alike in this.
inline std::string SetIdOf(const IDescribableGear& gear) {
  auto set = gear.Set();
  return set ? set->Id() : std::string();
}

}  // namespace game
