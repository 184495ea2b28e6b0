#pragma once

#include <string>
#include <utility>
#include <vector>

#include "game/progression/gear_items.h"

namespace game {

class GearCapsuleConfig;

// All gear of the player, or all that a run has brought so far.
class GearSystemController : public engine::Object {
 public:
  engine::OrderedMap<std::string, GearPtr> Gears;        // by their instance id
  engine::OrderedMap<std::string, int> GearLevelBySlot;  // by the slot's id
  Ref<GearSetConfig> PreferredGearSet;                   // there may be none
  engine::SafeAction<Ref<GearSlotConfig>> OnGearSlotUpgraded;

  virtual std::vector<Ref<GearSetConfig>> GetObtainableGearSets() const = 0;
  virtual std::vector<GearPtr> MergeableGears() const = 0;
  virtual std::vector<GearPtr> GetEquippedGear(bool onlyOnCurrentClass) const = 0;

  virtual GearPtr LootGear(const Ref<GearRarityConfig>& rarity, const Ref<InventoryItemGearConfig>& gear) = 0;
  virtual GearPtr LootGear(const PreGeneratedInventoryItemGearConfig& gear) = 0;
  virtual void UnequipAndDestroyGear(const GearPtr& gear) = 0;
  virtual void RecycleGear(const std::vector<GearPtr>& selectedGear) = 0;
  virtual void AutoMergeGear(RarityBaseEnum maxRarity, bool showResult) = 0;

  virtual void OpenCapsules(const Ref<GearCapsuleConfig>& capsule, const ResourcesCostConfig& cost,
                            int amount, bool skipAnimation) = 0;
  virtual void OpenCapsulesWithAds(const Ref<GearCapsuleConfig>& capsule, int amount, bool skipAnimation) = 0;
  virtual GearPtr GetGearFromCapsule(const Ref<GearCapsuleConfig>& capsule) = 0;

  // Of the next level when none is given; common and specific resource.
  virtual std::pair<int, int> GetUpgradeGearSlotOnceCost(const GearSlotConfig& slot,
                                                         int level = -1) const = 0;
  virtual std::pair<int, int> GetCurrentUpgradeGearSlotCost(const GearSlotConfig& slot) const = 0;
  virtual bool CanGearSlotBeUpgraded(const GearSlotConfig& slot) const = 0;
  virtual void UpgradeGearSlotLevelOnce(const Ref<GearSlotConfig>& slot, bool playSound) = 0;
  virtual void UpgradeGearSlotLevelMax(const Ref<GearSlotConfig>& slot) = 0;
  virtual int GetGearSlotMaxLevel() const = 0;
  virtual void SetGearSlotLevel(const GearSlotConfig& slot, int level) = 0;

  virtual SerializableGearSystemState ToSerializable() const = 0;
};

}  // namespace game
