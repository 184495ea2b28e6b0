#pragma once

#include <string>
#include <vector>

#include "engine/ordered_map.h"
#include "engine/text/localized_text.h"
#include "game/core/terms/attribute_type.h"
#include "game/pets_and_trees/pet_gacha_config.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/progression/item_kinds.h"

namespace game {

class CashShopItemConfig;
class ProgressionLevelUpCostConfig;
class StatusCore;
class UnlockableMechanicConfig;

// A pet that helps in fights. It is known by what unlocks its skin, which also names it.
class BattlePetConfig : public engine::Asset, public IRewardItem {
 public:
  AUTHORED(engine::Asset, _mainAttributeBonus, _statusBonus, _bonusDescription, _specificCurrency,
           _weeklyPetShards, _petShardsBoughtWithNeutralShards, _skin)

  const std::string& Id() const override { return _skin->Id(); }
  void SetId(std::string id) override { _skin->SetId(std::move(id)); }
  std::string Name() const override { return _skin->Name(); }
  std::string Description() const override { return _skin->Description(); }
  std::string AnalyticsName() const override { return _skin->AnalyticsName(); }
  Ref<engine::Sprite> Icon() const override { return _skin->Icon(); }
  RarityBaseEnum Rarity() const override { return _skin->Rarity(); }

  AttributeTypeBaseEnum MainAttributeBonus() const { return _mainAttributeBonus; }
  const engine::AssetRef<StatusCore>& StatusBonus() const { return _statusBonus; }
  const engine::LocalizedText& BonusDescription() const { return _bonusDescription; }
  const Ref<InventoryItemResourceConfig>& SpecificCurrency() const { return _specificCurrency; }
  // Treats for sale: once a week, and for crumbs.
  const Ref<CashShopItemConfig>& WeeklyPetShards() const { return _weeklyPetShards; }
  const Ref<CashShopItemConfig>& PetShardsBoughtWithNeutralShards() const {
    return _petShardsBoughtWithNeutralShards;
  }
  const Ref<PetSkinConfig>& Skin() const { return _skin; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  AttributeTypeBaseEnum _mainAttributeBonus{};  // that its place in the team raises
  engine::AssetRef<StatusCore> _statusBonus;
  engine::LocalizedText _bonusDescription;             // with {petEffectValue}
  Ref<InventoryItemResourceConfig> _specificCurrency;  // its own treats
  Ref<CashShopItemConfig> _weeklyPetShards, _petShardsBoughtWithNeutralShards;
  Ref<PetSkinConfig> _skin;
};

class BattlePetsDataTable : public DataTable<BattlePetConfig> {};

// What a place in the team gives, by its level.
struct PetsMainAttributeProgression {
  AUTHORED(engine::None, StartingValue, LevelsPerStep, IncreasePerStep)
  int StartingValue = 0;
  int LevelsPerStep = 1;
  std::vector<int> IncreasePerStep;  // with each of the step's levels

  int ValueAt(int level) const;
};

struct PetShardConversionRates {
  AUTHORED(engine::None, SpecificShardsPerPetDuplicate, NeutralShardsPerSpecificShard)
  int SpecificShardsPerPetDuplicate = 0;    // for a pet that the player already has
  float NeutralShardsPerSpecificShard = 0;  // for treats that it no longer needs
};

// The asset "PetsConfig".
class PetsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, PetsUmc, PetCapsuleKey, WatchedFreeCapsuleAdTracker, MaxAmountOfPetsInTeam,
           BattlePetSlotsLevelUpResource, BattlePetSlotLevelUpsCostConfig, BattlePetStarUpCosts,
           MainAttributeProgression, BattlePets, PetSkins, DefaultPetSkin, PetShardConversionRates,
           NeutralShardResource, GachaConfig, EmptySlotIcon)

  Ref<UnlockableMechanicConfig> PetsUmc;
  Ref<InventoryItemResourceConfig> PetCapsuleKey;
  Ref<InventoryItemTrackerConfig> WatchedFreeCapsuleAdTracker;  // when a pet was last called for an ad

  int MaxAmountOfPetsInTeam = 0;
  Ref<InventoryItemResourceConfig> BattlePetSlotsLevelUpResource;  // beside the one that all levels cost
  Ref<ProgressionLevelUpCostConfig> BattlePetSlotLevelUpsCostConfig;
  std::vector<int> BattlePetStarUpCosts;  // in treats; as many as there are stars to gain
  PetsMainAttributeProgression MainAttributeProgression;

  Ref<BattlePetsDataTable> BattlePets;
  Ref<PetSkinsDataTable> PetSkins;
  Ref<PetSkinConfig> DefaultPetSkin;  // everybody has it

  engine::OrderedMap<RarityBaseEnum, game::PetShardConversionRates> PetShardConversionRates;
  Ref<InventoryItemResourceConfig> NeutralShardResource;  // treats for any pet
  PetGachaConfig GachaConfig;
  Ref<engine::Sprite> EmptySlotIcon;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
