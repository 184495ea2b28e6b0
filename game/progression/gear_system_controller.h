#pragma once

#include <string>
#include <utility>
#include <vector>

#include "game/progression/gear_items.h"

namespace game {

class GearCapsuleConfig;

using GearModels = std::vector<Ref<InventoryItemGearConfig>>;

struct GearSetWithUnlockDate {
  AUTHORED(engine::None, UnlockingDate, UnlockedGearSets)
  std::string UnlockingDate;  // "2027-01-31 18:00", by the clock of the device
  std::vector<Ref<GearSetConfig>> UnlockedGearSets;
};

class GearSystemConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, GearLevelUpCostConfig, PreferredSetPercentChances, ObtainableGearSets,
           GearSetsWithUnlockDates)
  Ref<ProgressionLevelUpCostConfig> GearLevelUpCostConfig;
  int PreferredSetPercentChances = 0;
  std::vector<Ref<GearSetConfig>> ObtainableGearSets;  // from the start
  std::vector<GearSetWithUnlockDate> GearSetsWithUnlockDates;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// All gear of the player, or all that a run has brought so far. Levels belong to the places where it is worn.
class GearSystemController : public engine::Object {
 public:
  explicit GearSystemController(const SerializableGearSystemState* saved = nullptr,
                                InventoryType type = InventoryType::Normal);
  SerializableGearSystemState ToSerializable() const;

  Ref<GearSystemConfig> Config;
  engine::OrderedMap<std::string, GearPtr> Gears;        // by their instance id
  engine::OrderedMap<std::string, int> GearLevelBySlot;  // by the slot's id
  Ref<GearSetConfig> PreferredGearSet;                   // there may be none
  engine::SafeAction<Ref<GearSlotConfig>> OnGearSlotUpgraded;
  engine::SafeAction<> OnGearsChanged;  // something came, or went

  std::vector<Ref<GearSetConfig>> GetObtainableGearSets() const;
  GearModels Obtainable(const GearModels& models) const;
  Ref<InventoryItemGearConfig> DrawByPreference(const GearModels& models) const;  // none of none

  GearPtr LootGear(const Ref<GearRarityConfig>& rarity, const Ref<InventoryItemGearConfig>& gear);
  GearPtr LootGear(const PreGeneratedInventoryItemGearConfig& gear);
  void UnequipAndDestroyGear(const GearPtr& gear);
  std::vector<GearPtr> GetEquippedGear(bool onlyOnCurrentClass) const;

  std::vector<GearPtr> MergeableGears() const;
  bool HasMergeableGears() const;
  void AutoMergeGear(RarityBaseEnum maxRarity, bool showResult);
  void RecycleGear(const std::vector<GearPtr>& selectedGear);

  // Bundles. One that can give nothing costs nothing.
  void OpenCapsules(const Ref<GearCapsuleConfig>& capsule, const ResourcesCostConfig& cost, int amount,
                    bool skipAnimation);
  void OpenCapsulesWithAds(const Ref<GearCapsuleConfig>& capsule, int amount, bool skipAnimation);
  GearPtr GetGearFromCapsule(const Ref<GearCapsuleConfig>& capsule);  // null when it can give nothing

  int LevelOf(const GearSlotConfig& slot) const;
  // Of the next level when none is given; common and specific resource.
  std::pair<int, int> GetUpgradeGearSlotOnceCost(const GearSlotConfig& slot, int level = -1) const;
  std::pair<int, int> GetCurrentUpgradeGearSlotCost(const GearSlotConfig& slot) const;
  bool CanGearSlotBeUpgraded(const GearSlotConfig& slot) const { return AffordableLevels(slot, 1) > 0; }
  bool CanBeUpgraded(const InventoryItemGearController& gear) const;  // by the next level of its place
  void UpgradeGearSlotLevelOnce(const Ref<GearSlotConfig>& slot, bool playSound);
  void UpgradeGearSlotLevelMax(const Ref<GearSlotConfig>& slot, int highest = GetGearSlotMaxLevel());
  static int GetGearSlotMaxLevel();
  void CheatLevelUpGearSlots();
  void SetGearSlotLevel(const GearSlotConfig& slot, int level) { GearLevelBySlot[slot.Id()] = level; }

 private:
  InventoryType _inventoryType;

  GearPtr Add(const GearPtr& piece);

  std::vector<std::vector<GearPtr>> GroupsToMerge() const;
  void GetCapsulesRewards(const Ref<GearCapsuleConfig>& capsule, const ResourcesCostConfig* cost, int amount,
                          bool skipAnimation);
  bool CanGive(const GearCapsuleConfig& capsule) const;
  GearModels ModelsIn(const GearCapsuleConfig& capsule, RarityBaseEnum rarity) const;
  int AffordableLevels(const GearSlotConfig& slot, int most) const;
  void RaiseLevel(const Ref<GearSlotConfig>& slot, int levels, bool playSound);
};

}  // namespace game
