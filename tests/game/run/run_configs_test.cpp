// What the configs of a run answer.
#include "game/combat/statuses/status_core.h"
#include "game/core/terms/attribute_type.h"
#include "game/core/texts/localization_manager.h"
#include "game/run/run_modifiers_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "tests/game/run/run_fixture.h"
#include "tests/game/save/hex.h"

namespace game {
namespace {

using namespace engine;

class RunConfigsTest : public RunTest {
 protected:
  using Biomes = ARunBiomesPoolConfig::BiomeList;
  static std::string Shown(const Biomes& biomes) {
    std::string text;
    for (const auto& biome : biomes) text += biome->Id() + " ";
    return text;
  }
};

TEST_F(RunConfigsTest, PlacesAreThoseThatThePlayerHasReached) {
  auto pool = assets.Load<RandomRunBiomesPoolConfig>("AnyPlace");
  EXPECT_EQ(Shown(pool->GetBiomeConfigs(1, false)), "Cellars ");
  EXPECT_EQ(Logged("No biome is left"), 0);
  EXPECT_EQ(Shown(pool->GetBiomeConfigs(3, true)), "Cellars Cellars Cellars ") << "there must be some";
  EXPECT_EQ(Logged("No biome is left"), 2);

  for (auto* chapter : {"BeatChapter1", "BeatChapter2", "BeatChapter3"}) Give(chapter);
  for (int i = 0; i < 20; ++i) {
    auto places = pool->GetBiomeConfigs(4, true);
    EXPECT_EQ(places[3]->Id(), "Threshold");
    EXPECT_TRUE(places[0] != places[1] && places[1] != places[2] && places[2] != places[0]) << Shown(places);
  }
  EXPECT_NE(pool->GetRandomUnlockedBiome(DeterministicRandom::Other)->Id(), "Threshold");
}

TEST_F(RunConfigsTest, ASetSeedLeadsEverybodyTheSameWay) {
  assets.AddJson("crack",
                 R"({"Crack": {"type": "SetSeedRunBiomesPoolConfig", "_unlockableBiomes": "ReachedPlaces",
                                        "_seed": 5, "_biomesAmount": 3, "_lastBiomeIsBoss": true}})");
  for (auto* chapter : {"BeatChapter1", "BeatChapter2", "BeatChapter3"}) Give(chapter);
  auto pool = assets.Load<SetSeedRunBiomesPoolConfig>("Crack");
  auto places = pool->GetBiomeConfigs(1, false);
  EXPECT_EQ(places.size(), 3u);
  EXPECT_EQ(places[2]->Id(), "Threshold");
  DeterministicRandom::Other.Initialize(99);
  for (int area = 0; area < 3; ++area)
    EXPECT_EQ(pool->GetNextBiomeConfig(area, {"Cellars"}, false), places[area]);
  EXPECT_EQ(pool->GetNextBiomeConfig(7, {}, false), places[2]);
  EXPECT_EQ(Logged("There is no biome for area 7"), 1);
}

TEST_F(RunConfigsTest, APresetPoolIsMadeOnce) {
  PresetRunBiomesPoolConfig pool;
  auto cellars = assets.Load<RunBiomeConfig>("CellarsBiome"),
       attic = assets.Load<RunBiomeConfig>("AtticBelowBiome");
  pool.InitializeBiomes({cellars, attic});
  pool.InitializeBiomes({attic});
  EXPECT_EQ(pool.GetNextBiomeConfig(1, {}, true), attic);
  EXPECT_EQ(pool.GetBiomeConfigs(1, true), Biomes{cellars});
  EXPECT_EQ(pool.GetBiomeConfigs(5, true).size(), 2u);
}

TEST_F(RunConfigsTest, AMerchantSellsAShareOfWhatTheRunHolds) {
  auto sell = [&](float ofRun, int percent) {
    static int count = 0;
    auto key = "Stock" + std::to_string(++count);
    assets.AddJson(key, fmt::format(R"({{"{0}": {{"type": "ProgressionLootsConfig", "_id": "{0}",
      "_merchantResourceAmountPercentOfTotalRun": {2}, "_validMerchantResources": [{{"_items": ["SoapItem", "BellsItem"]}}],
      "_loots": [{{"_loots": ["ChalkItem", "SoapItem"], "_lootAmounts": {{"_valuesForRanges": [{{"_value": {{"_lootsPerRun": 1, "_baseAmountPerRun": {1}}}}}]}}}}]}}}})",
                                    key, ofRun, percent));
    auto ware = assets.Load<ProgressionLootsConfig>(key)->TryGetMerchantResource();
    EXPECT_TRUE(!ware || ware->Item->Id() == "Soap" || ware->Item->Id() == "Bells");
    return ware ? ware->Amount : 0;
  };
  EXPECT_EQ(sell(10, 15), 2);
  EXPECT_EQ(sell(4.1f, 15), 1);  // of 5
  EXPECT_EQ(sell(3, 15), 0);
  EXPECT_EQ(sell(0, 100), 0);
}

TEST_F(RunConfigsTest, LootOfAnEventIsNothingWithoutOne) {
  assets.AddJson("loot", R"({
    "Fair": {"type": "InventoryItemCurrentEventCurrencyGeneratorConfig", "_id": "Fair"},
    "FairLoots": {"type": "ProgressionLootsConfig", "_id": "FairLoots", "_loots": [
      {"_loots": ["Fair"], "_lootAmounts": {"_valuesForRanges": [{"_value": {"_lootsPerRun": 2, "_baseAmountPerRun": 9}}]}},
      {"_loots": ["ChalkItem", "Fair", "SoapItem"], "_lootAmounts": {"_valuesForRanges": [{"_start": 2, "_value": {"_lootsPerRun": 3, "_baseAmountPerRun": 10}}]}}]}})");
  auto config = assets.Load<ProgressionLootsConfig>("FairLoots");
  auto loots = config->GenerateLoots(2);
  EXPECT_TRUE(loots[0].empty());
  ASSERT_EQ(loots[1].size(), 3u);
  EXPECT_NE(loots[1][0].Item, loots[1][1].Item) << "each comes once before any comes twice";
  EXPECT_EQ(loots[1][0].Amount + loots[1][1].Amount + loots[1][2].Amount, 10);
  EXPECT_TRUE(config->GenerateLoots(1)[1].empty()) << "below its first range";
}

TEST_F(RunConfigsTest, ModifiersOfThePlayerComeOnceEach) {
  auto modifiers = assets.Load<RunModifiersConfig>("RunModifiers");
  using enum RunModifierType;
  std::string statuses;
  for (const auto& status : modifiers->GetPlayerStatusesForModifiers({ShieldPillar, AoeOnDeath, Bulb, Bulb}))
    statuses += status->Id() + " ";
  EXPECT_EQ(statuses, "NightBulb BonePillar ");
  EXPECT_EQ(modifiers->AdditionalShieldBonus(EnemyShieldCategory::Small), 25);
  EXPECT_EQ(modifiers->AdditionalShieldBonus(EnemyShieldCategory::None), 0);
  EXPECT_EQ(modifiers->GetRunModifierIcon(static_cast<RunModifierType>(77)), nullptr);
}

TEST_F(RunConfigsTest, BonusesSayWhatTheyGiveAndAreSavedAsTheyAre) {
  Add<LocalizationManager>();
  const auto& bonuses = *run.Bonuses;
  auto config = [&](RunBonusType type) -> const RunBonusConfig& { return *bonuses.GetBonusConfig(type); };
  RunBonusAttributeController attribute(config(RunBonusType::AttributeBonus), RarityBaseEnum::Epic,
                                        AttributeTypeBaseEnum::CritChance);
  RunBonusSchoolDamageController school(config(RunBonusType::SchoolDamageBonus), RarityBaseEnum::Rare,
                                        School::Ice);
  RunBonusHealController heal(config(RunBonusType::Heal), RarityBaseEnum::Common);
  RunBonusAffixSlotUpgradeController slot(config(RunBonusType::UpgradeAffixSlot), RarityBaseEnum::Epic);
  slot.SkillIndex = 2;
  slot.AffixIndex = 1;

  EXPECT_EQ(attribute.AnalyticsName(), "RunBonus_AttributeBonus_Epic_CritChance");
  EXPECT_EQ(heal.AnalyticsName(), "RunBonus_Heal_Common");
  EXPECT_EQ(attribute.Description(), "Critical chance +12% for the rest of the run.");
  EXPECT_EQ(school.Description(), "Ice damage +12%.");
  EXPECT_EQ(heal.Description(), "Restores 15% of the health. Mind the spoon.");
  EXPECT_EQ(RunBonusSchoolDamageController(config(RunBonusType::SchoolDamageBonus), RarityBaseEnum::Rare,
                                           School::None)
                .Name(),
            " by heart");

  for (const IRunBonusController* bonus :
       std::initializer_list<const IRunBonusController*>{&attribute, &school, &heal, &slot}) {
    auto restored = RestoreRunBonus(bonus->ToSerializable());
    EXPECT_EQ(HexOf(restored->ToSerializable()), HexOf(bonus->ToSerializable()));
    EXPECT_EQ(restored->AnalyticsName(), bonus->AnalyticsName());
  }
}

// Each breaks a run that is played long after the content was built.
TEST_F(RunConfigsTest, TheContentCheckFindsWhatWouldBreakARun) {
  assets.AddJson("broken", R"({
    "Wild": {"type": "RunRoomGroupsConfig", "RoomsGroups": [{"RoomsDefinitions": [{"Type": "Merchant"}, {"Type": "Treasure"},
      {"Type": "Other", "RoomSetups": ["MerchantRoom"], "_requiresTracker": true}, {"Type": "RunPool"}]}]},
    "Bazaar": {"type": "RunBlueprintConfig", "_id": "Bazaar", "_commonConfig": "CommonOfRuns", "_areasConfig": [{"_commonConfig": "FirstArea", "_subAreas": [
      {"_config": "Long1A", "_roomGroups": "Stalls"}]}]},
    "Stalls": {"type": "RunRoomGroupsConfig", "RoomsGroups": [{"RoomsDefinitions": [
      {"Type": "Other", "RoomSetups": ["MerchantRoom"]}, {"Type": "Other", "RoomSetups": ["MerchantRoom"]}, {"Type": "Other", "RoomSetups": ["MerchantRoom"]},
      {"Type": "Other", "RoomSetups": ["MerchantRoom"]}, {"Type": "Other", "RoomSetups": ["MerchantRoom"]}]}]},
    "TwinRoom": {"type": "RoomSetupConfig", "_id": "TwinRoom", "_model": "PlainDoor", "_runConditionType": "BiElem"},
    "GuessRoom": {"type": "RoomSetupConfig", "_id": "GuessRoom", "_model": "PlainDoor", "_rewards": [
      {"_rewardType": "Affix", "_rewardObject": "RuneReward", "_rewardSchool": "FirstInBuild"}]},
    "Sunburn": {"type": "RunSpecificConfig", "_id": "Sunburn", "_bossConfigsByBiome": "OneBoss", "_playerStatuses": ["Burn"]},
    "OneBoss": {"type": "BossConfigsByBiome", "_bossFightConfigs": ["WardenBoss", "MangleBoss", "WardrobeBoss"]},
    "PlainRuns": {"type": "RunBlueprintCommonConfig", "_treasureRoomRewardPool": "Treasures", "_additionalEnemyHpPercentPerScalingLevel": [0],
      "_randomUpgradesConfig": {"_sequenceElementRewardsRarityConfig": [{"_rarity": "None"}], "_runBonusRewardsRarityConfig": [{"_rarity": "Mythic"}],
        "_affixRewardsConfig": {"_schoolConfig": [{"_rewardSchool": "InBuild"}]}}}})");
  auto mistakesOf = [&](const char* key) {
    std::string all;
    assets.Load<Asset>(key)->FindMistakes([&](const std::string& mistake) { all += mistake + "\n"; });
    return all;
  };
  EXPECT_EQ(mistakesOf("Wild"),
            "a room can't be of this Type: a merchant's is a room setup of Other or RunPool\n"
            "a treasure room needs TreasureAmounts\n"
            "_requiredTracker is missing\n"
            "_roomSetupRunPools is empty\n");
  EXPECT_EQ(mistakesOf("Bazaar"),
            "the first group needs exactly one room: a run would begin in any of them\n"
            "a run can meet 5 merchants, more than there are prices for\n");
  EXPECT_EQ(mistakesOf("TwinRoom"), "the condition BiElem is never met\n");
  EXPECT_EQ(mistakesOf("GuessRoom"), "no rune can be found by the rule FirstInBuild\n");
  EXPECT_EQ(mistakesOf("Sunburn"), "Burn comes from a pool, and would be lost in the next area\n");
  EXPECT_EQ(mistakesOf("OneBoss"),
            "there is no boss for SoapyCellarsBiome\n"
            "there is no boss for ThresholdBiome\n");
  EXPECT_EQ(mistakesOf("PlainRuns"),
            "_additionalLootChoiceUmc is missing\n"
            "the _categoryUmc of twin skills is missing\n"
            "runes need the rules InBuild and NotInBuild\n"
            "passives need the rule InBuild\n"
            "there is no rune of the rarity None\n"
            "there is no run bonus of the rarity Mythic\n");
  EXPECT_EQ(mistakesOf("RoomSetups"), "GuessRoom is missing\nTwinRoom is missing\n");

  std::string mistakes;
  Components("TwoAreas", "Chapter1Run", "CellarsOnly").FindMistakes([&](const std::string& one) {
    mistakes += one;
  });
  EXPECT_EQ(mistakes, "CellarsOnly has fewer biomes than TwoAreas has areas");
}

}  // namespace
}  // namespace game
