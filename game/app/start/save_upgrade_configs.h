#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "game/progression/rewards.h"
#include "game/save/unlock_type.h"

// What the things of old saves are worth today: one config for each version that changed what a player owns.
// Its key is the name of its type. One that can't be reckoned with is refused when it is loaded.

namespace game {

class AInventoryItemConfig;
class CashShopItemConfig;
class GearRarityConfig;
class GearSlotConfig;
class InventoryItemCutsceneUnlockerConfig;
class InventoryItemGearConfig;
class InventoryItemResourceConfig;
class InventoryItemTrackerConfig;
class MissionConfig;
class ProgressionLevelUpCostConfig;
class StepUpgradesCostConfig;

using ItemConfigs = std::vector<Ref<AInventoryItemConfig>>;

struct RequiredUnlock {
  AUTHORED(engine::None, UnlockType, CutsceneNeedsToBeWatched)
  game::UnlockType UnlockType{};
  bool CutsceneNeedsToBeWatched = false;
};
struct UnlocksToTrackers {
  AUTHORED(engine::None, RequiredUnlocks, GrantedTrackers)
  std::vector<RequiredUnlock> RequiredUnlocks;  // none: everybody
  ItemConfigs GrantedTrackers;
};
class SaveUpgrade_1_2_0_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, UnlocksToTrackersMapping)
  std::vector<UnlocksToTrackers> UnlocksToTrackersMapping;
};

// One scene became two.
class SaveUpgrade_1_4_0_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, OldChapter1EndCutsceneUnlocker, NewChapter1EndCutsceneUnlocker,
           MaruvaAvailableCutsceneUnlocker)
  Ref<InventoryItemCutsceneUnlockerConfig> OldChapter1EndCutsceneUnlocker, NewChapter1EndCutsceneUnlocker,
      MaruvaAvailableCutsceneUnlocker;

  void OnLoaded() override;
};

struct ProgressionState_2_0_0 {
  AUTHORED(engine::None, RequiredTracker, BeginnerJourneyStep, TrackersToGive, TrackersToRemove,
           HiddenMissionsToValidate, SkillTreeTiersToUnlock)
  Ref<InventoryItemTrackerConfig> RequiredTracker;  // none: everybody
  int BeginnerJourneyStep = 0;                      // how many steps are behind the player
  ItemConfigs TrackersToGive, TrackersToRemove;
  std::vector<Ref<MissionConfig>> HiddenMissionsToValidate;
  int SkillTreeTiersToUnlock = 0;
};
struct ResourceToConvert_2_0_0 {
  AUTHORED(engine::None, OldResourceId, OldResourceAmount, NewResource, NewResourceAmount)
  std::string OldResourceId;
  float OldResourceAmount = 0;
  Ref<AInventoryItemConfig> NewResource;
  float NewResourceAmount = 0;
};
struct ScrollsConversion_2_0_0 {
  AUTHORED(engine::None, NewStarUpPotions, OldScrollsForOneNewStarUpPotionAmount)
  Ref<AInventoryItemConfig> NewStarUpPotions;
  float OldScrollsForOneNewStarUpPotionAmount = 0;
};
struct GearRefundByRarity_2_0_0 {
  AUTHORED(engine::None, GearRarity, RefundedResources)
  Ref<GearRarityConfig> GearRarity;
  std::vector<RewardConfig> RefundedResources;
};
class SaveUpgrade_2_0_0_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, ProgressionStates, ShardsConfig, PurifiersConfig, DividePurifiersAmount,
           ResourcesToConvert, ScrollsConversion, NoviceGear, GearRefundByRarity)
  std::vector<ProgressionState_2_0_0> ProgressionStates;
  Ref<AInventoryItemConfig> ShardsConfig, PurifiersConfig;
  int DividePurifiersAmount = 0;
  std::vector<ResourceToConvert_2_0_0> ResourcesToConvert;
  ScrollsConversion_2_0_0 ScrollsConversion;
  std::vector<Ref<InventoryItemGearConfig>> NoviceGear;  // a model for each place
  std::vector<GearRefundByRarity_2_0_0> GearRefundByRarity;

  Ref<InventoryItemGearConfig> NoviceGearFor(const GearSlotConfig& slot) const;
  const std::vector<RewardConfig>& RefundOf(const GearRarityConfig& rarity) const;
  void OnLoaded() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

class SaveUpgrade_2_4_30_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, OldMonthlyPackTracker, OldMonthlyPackProduct)
  Ref<InventoryItemTrackerConfig> OldMonthlyPackTracker;
  Ref<CashShopItemConfig> OldMonthlyPackProduct;

  void OnLoaded() override;
};

class SaveUpgrade_2_4_35_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _updateDate, MonthlyCrystalsPackProduct, OldMonthlyPackProduct)
  Ref<CashShopItemConfig> MonthlyCrystalsPackProduct, OldMonthlyPackProduct;
  engine::DateTime UpdateDate() const { return engine::DateTime::Parse(_updateDate); }

  void OnLoaded() override;

 private:
  std::string _updateDate;  // "2027-01-31 18:00"
};

struct SaveUpgrade_3_1_0_ProgressionStepsConfig {
  AUTHORED(engine::None, RequiredOldTracker, GrantedItems, AdventurerLevelToReach, BeginnerJourneyStep,
           LeaveLastStepUnclaimed)
  Ref<InventoryItemTrackerConfig> RequiredOldTracker;
  ItemConfigs GrantedItems;
  int AdventurerLevelToReach = 0;
  int BeginnerJourneyStep = 0;  // how many steps are behind the player
  bool LeaveLastStepUnclaimed = false;
};
class SaveUpgrade_3_1_0_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, ProgressionSteps, ShardsMultiplier, PreviousCharacterLevelUpBaseShardsCost,
           PreviousCharacterLevelUpShardsCostPerStep, PreviousCharacterLevelUpScrollsCostPerStep,
           PreviousCharacterLevelsAmountPerStep, PreviousCharacterTotalStarUpCost,
           ScrollsToStarPotionsMultiplier, StarPotionsResource, TemplateResources,
           PreviousGearTotalUpgradeCost)
  std::vector<SaveUpgrade_3_1_0_ProgressionStepsConfig> ProgressionSteps;
  float ShardsMultiplier = 0;
  int PreviousCharacterLevelUpBaseShardsCost = 0;
  // By step of a character's old levels. Each level cost so much more than the one before.
  std::vector<int> PreviousCharacterLevelUpShardsCostPerStep;
  std::vector<int> PreviousCharacterLevelUpScrollsCostPerStep;
  int PreviousCharacterLevelsAmountPerStep = 0, PreviousCharacterTotalStarUpCost = 0;
  float ScrollsToStarPotionsMultiplier = 0;
  Ref<AInventoryItemConfig> StarPotionsResource;
  std::vector<Ref<InventoryItemResourceConfig>> TemplateResources;
  int PreviousGearTotalUpgradeCost = 0;

  void OnLoaded() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

class SaveUpgrade_4_1_0_Config : public engine::Asset {
 public:
  AUTHORED(engine::Asset, OldGearLevelUpCosts, OldPetsLevelUpCosts)
  Ref<ProgressionLevelUpCostConfig> OldGearLevelUpCosts;
  Ref<StepUpgradesCostConfig> OldPetsLevelUpCosts;

  void OnLoaded() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

}  // namespace game
