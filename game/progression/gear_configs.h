#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/text/localized_text.h"
#include "game/core/chance/loot_pool.h"
#include "game/core/tables/identified_config.h"
#include "game/core/terms/attribute_type.h"
#include "game/progression/item_kinds.h"

// What gear is made of.

namespace game {

class StatusCore;

class GearAttributesPoolConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Attributes)
  std::vector<AttributeTypeBaseEnum> Attributes;
};

// A place on the body.
class GearSlotConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, SlotName, Icon, AnalyticsName, SpecificLevelUpResource, MainAttributePool,
           SecondaryAttributePool, PolishAttributePool)
  engine::LocalizedText SlotName;
  Ref<engine::Sprite> Icon;
  std::string AnalyticsName;
  Ref<InventoryItemResourceConfig> SpecificLevelUpResource;  // beside the one that all slots cost
  Ref<GearAttributesPoolConfig> MainAttributePool, SecondaryAttributePool, PolishAttributePool;
};

struct AttributeBonusConfig {
  AUTHORED(engine::None, Attribute, _startingValue, _growthPerLevel)
  AttributeTypeBaseEnum Attribute{};
  float _startingValue = 0, _growthPerLevel = 0;
  float ComputeForLevel(int gearLevel) const {
    return _startingValue + _growthPerLevel * static_cast<float>(gearLevel);
  }
};

class GearRarityConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, Rarity, HasSetEffects, MaxLevel, SecondaryAttributesAmount,
           PolishAttributesAmount, MainAttributesConfig, MergeRarityResult, RecycleReward,
           RerollAllSecondaryAttributesCost, RerollSingleSecondaryAttributeCost)
  RarityBaseEnum Rarity{};
  bool HasSetEffects = false;
  int MaxLevel = 0, SecondaryAttributesAmount = 0, PolishAttributesAmount = 0;
  std::vector<AttributeBonusConfig> MainAttributesConfig;
  Ref<GearRarityConfig> MergeRarityResult;  // none for the last
  RewardConfig RecycleReward;
  std::vector<ResourcesCostConfig> RerollAllSecondaryAttributesCost, RerollSingleSecondaryAttributeCost;
};
class GearRarityLootPool : public LootPool<Ref<GearRarityConfig>> {};

struct GearSecondaryAttributeConfig {
  AUTHORED(engine::None, Attribute, Value)
  AttributeTypeBaseEnum Attribute{};
  float Value = 0;
};
// These attributes don't grow with the level.
class GearSecondaryAttributesConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, SecondaryAttributesConfig, PolishAttributesConfig)
  std::vector<GearSecondaryAttributeConfig> SecondaryAttributesConfig, PolishAttributesConfig;
};

// Pieces that help each other when they are worn together.
class GearSetConfig : public IdentifiedConfig {
 public:
  enum class GearSetMergeType {
    SameSet = 0,   // three merged pieces give the same one, but rarer
    RandomSet = 1  // they give any piece for the same place
  };
  AUTHORED(IdentifiedConfig, GearSetName, GearSetIcon, SetEffect, MergeType)
  engine::LocalizedText GearSetName;
  Ref<engine::Sprite> GearSetIcon;
  engine::AssetRef<StatusCore> SetEffect;
  GearSetMergeType MergeType = GearSetMergeType::SameSet;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// A model. The rarity belongs to each piece.
class InventoryItemGearConfig : public AInventoryItemConfig {
 public:
  AUTHORED(AInventoryItemConfig, Slot, Set, ValidRarities)
  TechnicalInventoryItemType TechnicalItemType() const override { return TechnicalInventoryItemType::Gear; }
  RarityBaseEnum Rarity() const override { return RarityBaseEnum::None; }

  Ref<GearSlotConfig> Slot;
  Ref<GearSetConfig> Set;  // there may be none
  std::vector<RarityBaseEnum> ValidRarities;
};

class GearsDataTable : public DataTable<InventoryItemGearConfig> {};
class GearSlotsDataTable : public DataTable<GearSlotConfig> {};
class GearSetsDataTable : public DataTable<GearSetConfig> {};
class GearRaritiesDataTable : public DataTable<GearRarityConfig> {};

// What menus need to show a piece, owned or not.
class IDescribableGear {
 public:
  using Attribute = std::pair<AttributeTypeBaseEnum, float>;

  virtual ~IDescribableGear() = default;
  virtual Ref<engine::Sprite> Background() const = 0;
  virtual int CurrentLevel() const = 0;
  virtual Ref<GearSlotConfig> Slot() const = 0;
  virtual Ref<GearSetConfig> Set() const = 0;
  virtual Ref<GearRarityConfig> GearRarity() const = 0;
  virtual Attribute GetMainAttribute(int level) const = 0;
  virtual std::vector<Attribute> GetSecondaryAttributes() const = 0;
  virtual std::vector<Attribute> GetPolishAttributes() const = 0;
  virtual bool IsLocked() const = 0;
};

// A piece that is the same for everybody.
class PreGeneratedInventoryItemGearConfig : public engine::Asset,
                                            public IRewardItem,
                                            public IDescribableGear {
 public:
  AUTHORED(engine::Asset, GearConfig, _gearRarity, MainAttribute, SecondaryAttributes, PolishAttributes)
  Ref<InventoryItemGearConfig> GearConfig;
  AttributeTypeBaseEnum MainAttribute{};
  std::vector<AttributeTypeBaseEnum> SecondaryAttributes, PolishAttributes;

  // Made of its place, set, rarity and main attribute: "Hat_Master_Common_Hp".
  const std::string& Id() const override;
  void SetId(std::string) override {}
  std::string Name() const override { return GearConfig->Name(); }
  std::string Description() const override { return GearConfig->Description(); }
  std::string AnalyticsName() const override { return GearConfig->AnalyticsName(); }
  Ref<engine::Sprite> Icon() const override { return GearConfig->Icon(); }
  RarityBaseEnum Rarity() const override { return _gearRarity->Rarity; }

  Ref<engine::Sprite> Background() const override { return GearConfig->CustomBackground(); }
  int CurrentLevel() const override { return 0; }
  Ref<GearSlotConfig> Slot() const override { return GearConfig->Slot; }
  Ref<GearSetConfig> Set() const override { return GearConfig->Set; }
  Ref<GearRarityConfig> GearRarity() const override { return _gearRarity; }
  Attribute GetMainAttribute(int level) const override;
  std::vector<Attribute> GetSecondaryAttributes() const override;
  std::vector<Attribute> GetPolishAttributes() const override;
  bool IsLocked() const override { return false; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<GearRarityConfig> _gearRarity;
  mutable std::string _id;
};

struct ProgressionLevelUpCostForRangeConfig {
  AUTHORED(engine::None, Start, End, CommonResourceCost, SpecificResourceCost)
  int Start = 0, End = 0;                                // both included
  int CommonResourceCost = 0, SpecificResourceCost = 0;  // of each level
};

}  // namespace game
