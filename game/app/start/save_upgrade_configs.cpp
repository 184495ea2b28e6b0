#include "game/app/start/save_upgrade_configs.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/shop/cash_shop_item_config.h"
#include "game/core/tables/complete_data_table.h"
#include "game/live/missions/mission_controller.h"
#include "game/pets_and_trees/upgradable_elements.h"
#include "game/progression/gear_configs.h"
#include "game/progression/gear_items.h"
#include "game/progression/item_kinds.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SaveUpgrade_1_2_0_Config);
REGISTER_TYPE(SaveUpgrade_1_4_0_Config);
REGISTER_TYPE(SaveUpgrade_2_0_0_Config);
REGISTER_TYPE(SaveUpgrade_2_4_30_Config);
REGISTER_TYPE(SaveUpgrade_2_4_35_Config);
REGISTER_TYPE(SaveUpgrade_3_1_0_Config);
REGISTER_TYPE(SaveUpgrade_4_1_0_Config);

namespace {

// A character had five stars of twenty levels each, and the levels of the last.
constexpr int HighestOldCharacterLevel = 120;

void Require(bool isRight, const char* mistake) {
  if (!isRight) throw ContentError(mistake);
}

}  // namespace

void SaveUpgrade_1_4_0_Config::OnLoaded() {
  Require(OldChapter1EndCutsceneUnlocker && NewChapter1EndCutsceneUnlocker && MaruvaAvailableCutsceneUnlocker,
          "it needs three scenes");
}

void SaveUpgrade_2_0_0_Config::OnLoaded() {
  Require(ShardsConfig && PurifiersConfig && ScrollsConversion.NewStarUpPotions, "a resource is missing");
  Require(DividePurifiersAmount > 0 && ScrollsConversion.OldScrollsForOneNewStarUpPotionAmount > 0,
          "nothing can be divided by 0");
  for (const auto& resource : ResourcesToConvert)
    Require(resource.NewResource && resource.OldResourceAmount > 0, "an old resource is worth nothing");
  for (size_t i = 0; i < GearRefundByRarity.size(); ++i)
    for (size_t other = 0; other < i; ++other)
      Require(GearRefundByRarity[i].GearRarity != GearRefundByRarity[other].GearRarity,
              "a rarity has two refunds");
}

Ref<InventoryItemGearConfig> SaveUpgrade_2_0_0_Config::NoviceGearFor(const GearSlotConfig& slot) const {
  auto model =
      std::ranges::find_if(NoviceGear, [&](const auto& gear) { return gear->Slot->Id() == slot.Id(); });
  if (model == NoviceGear.end()) throw OperationInvalid("there is no novice gear for " + slot.Id());
  return *model;
}

const std::vector<RewardConfig>& SaveUpgrade_2_0_0_Config::RefundOf(const GearRarityConfig& rarity) const {
  auto refund = std::ranges::find_if(
      GearRefundByRarity, [&](const auto& entry) { return entry.GearRarity->Id() == rarity.Id(); });
  if (refund == GearRefundByRarity.end()) throw OperationInvalid("nothing is refunded for " + rarity.Id());
  return refund->RefundedResources;
}

void SaveUpgrade_2_0_0_Config::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  auto check = [&](const auto& lookUp) {
    try {
      lookUp();
    } catch (const std::exception& error) {
      tell(error.what());
    }
  };
  for (const auto& slot : AllAuthored<GearSlotConfig>()) check([&] { NoviceGearFor(*slot); });
  for (const auto& rarity : AllAuthored<GearRarityConfig>()) check([&] { RefundOf(*rarity); });
}

void SaveUpgrade_2_4_30_Config::OnLoaded() {
  Require(OldMonthlyPackTracker && OldMonthlyPackProduct, "the old pack is missing");
}

void SaveUpgrade_2_4_35_Config::OnLoaded() {
  Require(MonthlyCrystalsPackProduct && OldMonthlyPackProduct, "a pack is missing");
  UpdateDate();
}

void SaveUpgrade_3_1_0_Config::OnLoaded() {
  Require(PreviousCharacterLevelsAmountPerStep > 0 && PreviousCharacterTotalStarUpCost > 0 &&
              PreviousGearTotalUpgradeCost > 0,
          "nothing can be divided by 0");
  Require(static_cast<bool>(StarPotionsResource), "StarPotionsResource is missing");
  for (const auto& step : ProgressionSteps)
    Require(static_cast<bool>(step.RequiredOldTracker), "a step needs its tracker");
}

void SaveUpgrade_3_1_0_Config::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  auto steps = std::min(PreviousCharacterLevelUpShardsCostPerStep.size(),
                        PreviousCharacterLevelUpScrollsCostPerStep.size());
  if (static_cast<int>(steps) * PreviousCharacterLevelsAmountPerStep < HighestOldCharacterLevel)
    tell("the highest level that characters had has no price");
}

void SaveUpgrade_4_1_0_Config::OnLoaded() {
  Require(OldGearLevelUpCosts && OldPetsLevelUpCosts, "the old prices are missing");
}

void SaveUpgrade_4_1_0_Config::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto& rarity : AllAuthored<GearRarityConfig>())
    if (!OldGearLevelUpCosts->IsForSale(rarity->MaxLevel))
      tell("the highest level of " + rarity->Id() + " gear had no price");
  if (OldPetsLevelUpCosts->TotalLevelsAmount() == 0) tell("the levels of pets had no price");
}

}  // namespace game
