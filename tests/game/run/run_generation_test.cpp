// What a seed makes of the authored runs.
#include <map>
#include <set>

#include "engine/errors.h"
#include "tests/game/run/run_fixture.h"

namespace game {
namespace {

using namespace engine;

class RunGenerationTest : public RunTest {
 protected:
  // Where only these can stand, the choice isn't the seed's.
  static bool IsRest(const RunRoomSetupController& room) {
    return std::ranges::all_of(room.RewardsOptions, [](auto& option) {
      return option->Id() == "Fountain" || option->Id() == "Merchant" || option->Id() == "Alchemist";
    });
  }
  static std::string Told(const RunSetupController& made) {
    std::string text;
    for (size_t i = 0; i < made.AreasSetups.size(); ++i) {
      text +=
          made.SelectedBiomes[i]->Id() + " " + std::string(NameOf(made.AreasSetups[i].MajorSchool())) + "\n";
      for (const auto& subArea : made.AreasSetups[i].SubAreas)
        for (const auto& room : subArea.RoomSetups) {
          text += IsRest(room) ? "rest" : Shown(room) + " " + std::to_string(room.EnemiesLevel);
          for (const auto& [item, amount] : room.ProgressionLoots)
            text += " " + item + std::to_string(amount);
          text += "\n";
        }
    }
    return text;
  }
};

TEST_F(RunGenerationTest, TheSameSeedGivesTheSameRunForEver) {
  auto components = Components("TwoAreas", "Chapter2Run", "CellarsThenWashHouse");
  Random::Seed(123);  // whatever else was thrown before
  EXPECT_EQ(Told(Generate(components, 7)), R"(Cellars Sharpness
Landing 0
FightForFirstRune/FightForNewRune 0 Marrow10
FightForUpgrade/FightForSkill 1 Leather1 Soap1
FightForBonus/FightForNewRune 2 Leather1
SchoolPillar/Marrow 0
FightForHeart/FightForPotion 3 Leather1
FightForAttribute/FightForCoins 4 Marrow10
FightForNewRune/FightForAttribute 5 Brass1 Chalk1
rest
Boss 6
WashHouse Ice
FightForFamiliarRune/FightForUpgrade 7 Marrow10 Chalk1
FightForEpicSkill/FightForLocalRune 8 Marrow10 Marrow10
FightForEpicSkill/FightForLocalRune 9 Cloth1 Marrow10
Coins/Chest 0
FightForUpgrade/FightForBonus 10 Chalk1 Marrow10
FightForHeart/FightForCoins 11 Chalk1
FightForFamiliarRune/FightForPotion 12 Brass1 Marrow10
rest
LastBoss 13
)");
}

TEST_F(RunGenerationTest, EverySeedKeepsTheRules) {
  struct Way {
    const char *blueprint, *specifics, *places;
    size_t rooms;
  };
  for (auto [blueprint, specifics, places, rooms] :
       {Way{"OneArea", "Chapter1Run", "CellarsOnly", 10},
        Way{"ShortThenLong", "Chapter2Run", "SoapyCellarsThenWashHouse", 16},
        Way{"TwoAreas", "Chapter3Run", "WashHouseThenAttic", 19},
        Way{"FourAreas", "Chapter4Run", "AllTheWayDown", 23},
        Way{"ShortWay", "IntroductionRun", "CellarsOnly", 4}}) {
    auto components = Components(blueprint, specifics, places);
    std::set<std::string> different;
    for (int seed = 0; seed < 200; ++seed) {
      SCOPED_TRACE(std::string(blueprint) + " " + std::to_string(seed));
      auto made = Generate(components, seed);
      auto all = RoomsOf(made);
      ASSERT_EQ(all.size(), rooms);
      different.insert(Told(made));

      std::map<std::string, int> given;
      size_t leastLoot = 99, mostLoot = 0;
      int fights = 0;
      for (const auto* room : all) {
        ASSERT_TRUE(room->RewardsOptions.size() == 1 || room->RewardsOptions.size() == 2);
        if (room->RewardsOptions.size() == 2) EXPECT_NE(*room->RewardsOptions[0], *room->RewardsOptions[1]);
        if (!room->IsFightRoom()) {
          EXPECT_EQ(room->EnemiesLevel, 0);
          EXPECT_TRUE(room->ProgressionLoots.empty());
          continue;
        }
        if (std::string_view(blueprint) != "ShortWay")
          EXPECT_EQ(room->EnemiesLevel, fights) << "each enemy knows how many fights came before";
        ++fights;
        if (room->RewardsOptions[0]->RoomType() != RoomType::Fight) continue;
        leastLoot = std::min(leastLoot, room->ProgressionLoots.size());
        mostLoot = std::max(mostLoot, room->ProgressionLoots.size());
        for (const auto& option : room->RewardsOptions) ++given[option->Id()];
      }
      EXPECT_LE(mostLoot - leastLoot, 1u) << "nobody gets two before all have one";
      for (const auto& [room, times] : given)
        EXPECT_LE(times, 3) << room << " stands in three pools, once in each";
    }
    EXPECT_GT(different.size(), std::string_view(blueprint) == "ShortWay" ? 0u : 190u);
  }
}

TEST_F(RunGenerationTest, LootAddsUpToWhatIsPromisedAndChestsComeOnTop) {
  struct Promise {
    int level, marrow;
    float chalk;
    int bells;
  };
  auto components = Components("TwoAreas", "Chapter2Run", "CellarsThenWashHouse");
  for (auto [level, marrow, chalk, bells] :
       {Promise{0, 140, 4, 0}, Promise{3, 182, 5.2f, 1}, Promise{6, 224, 6.4f, 1}}) {
    auto made = Generate(components, level, level);
    std::map<std::string, int> brought;
    int parts = 0;
    for (const auto* room : RoomsOf(made))
      for (const auto& [item, amount] : room->ProgressionLoots) brought[item] += amount, ++parts;
    for (const auto& [item, amount] : made.VictoryLoots) brought[item->Id()] += amount;
    parts += static_cast<int>(made.VictoryLoots.size());
    EXPECT_NEAR(brought["Marrow"], marrow, 1);
    EXPECT_NEAR(static_cast<float>(brought["Chalk"]), chalk, 1);
    EXPECT_EQ(brought["Cloth"] + brought["Leather"] + brought["Brass"], 8);
    EXPECT_EQ(brought["Bells"], bells) << "level " << level;
    EXPECT_EQ(static_cast<int>(made.TreasureChestLoots.size()), parts / 5);
    EXPECT_EQ(static_cast<int>(made.VictoryLoots.size()), parts * 3 / 10);
  }
}

TEST_F(RunGenerationTest, WhatThePlayerHasSeenIsLeftOut) {
  auto components = Components("FourAreas", "Chapter4Run", "AllTheWayDown");
  auto before = Generate(components, 1);
  EXPECT_EQ(before.AreasSetups[3].FirstRoom()->SelectedOption->Id(), "Quilt");
  Give("BeatChapter4");
  auto after = Generate(components, 1);
  EXPECT_EQ(RoomsOf(after).size(), 22u);
  EXPECT_EQ(after.AreasSetups[3].FirstRoom()->SelectedOption->Id(), "Fountain")
      << "its first sub-area is empty";
}

TEST_F(RunGenerationTest, WhoOwnsItsTrackerIsSparedAWholeArea) {
  assets.AddJson("spared.json", R"({
    "Spared": {"type": "RunBlueprintConfig", "_id": "Spared", "_commonConfig": "CommonOfRuns", "_areasConfig": [
      {"_commonConfig": "SparedArea", "_subAreas": [{"_config": "Long1A", "_roomGroups": "TheCrack"}]},
      {"_commonConfig": "SecondArea", "_subAreas": [{"_config": "Long1A", "_roomGroups": "TheCrack"}]}]},
    "SparedArea": {"type": "RunAreaCommonConfig", "_skipIfTracker": "HasOtto"}})");
  auto components = Components("Spared", "Chapter2Run", "CellarsThenWashHouse");
  EXPECT_EQ(Generate(components, 1).AreasSetups.size(), 2u);
  Give("HasOtto");
  auto made = Generate(components, 1);
  ASSERT_EQ(made.AreasSetups.size(), 1u);
  EXPECT_EQ(made.AreasSetups[0].OriginalIndex, 1) << "by which a saved run finds it again";
  EXPECT_EQ(made.SelectedBiomes[0]->Id(), "WashHouse") << "the others lie where they lay";
}

// Rules that the shipped runs have no use for, or that break what content gets wrong.

class OddRunTest : public RunTest {
 protected:
  // The groups of its one sub-area, and what else the run is told.
  RunSetupController Generate(const std::string& groups, const std::string& specifics = "", int seed = 1,
                              School stabilized = School::None) {
    assets.AddJson("odd.json", R"({
      "Odd": {"type": "RunBlueprintConfig", "_id": "Odd", "_commonConfig": "CommonOfRuns", "_areasConfig": [
        {"_commonConfig": "OddArea", "_subAreas": [{"_config": "Long1A", "_roomGroups": "OddRooms"}]},
        {"_commonConfig": "OddArea", "_subAreas": [{"_config": "Long1A", "_roomGroups": "OddEnd"}]}]},
      "OddArea": {"type": "RunAreaCommonConfig", "_schoolsAmount": 2},
      "OddRooms": {"type": "RunRoomGroupsConfig", "RoomsGroups": [)" +
                                   groups + R"(]},
      "OddEnd": {"type": "RunRoomGroupsConfig", "RoomsGroups": [{"RoomsDefinitions": [{"Type": "Other", "RoomSetups": ["LastBossRoom"]}]}]},
      "OddRun": {"type": "RunSpecificConfig", "_id": "Odd", "_bossConfigsByBiome": "Bosses")" +
                                   specifics + R"(},
      "Pair": {"type": "RoomSetupPoolConfig", "PoolEntries": ["FightForCoins", "FightForPotion", "Hidden", "Best", "Good"]},
      "Hidden": {"type": "RoomSetupConfig", "_id": "Hidden", "_requiresUmc": true, "_umcRequired": "CanEnterAttic"},
      "Best": {"type": "RoomSetupConfig", "_id": "Best", "_isPriority": true},
      "Good": {"type": "RoomSetupConfig", "_id": "Good", "_isPriority": true},
      "CoinsForBest": {"type": "RerollableRewardsConfig", "_rerollableRewardsConfig": [{"_baseReward": "Best", "_rerollableReward": "FightForCoins"}]}
    })");
    return RunTest::Generate(Components("Odd", "OddRun", "CellarsOnly"), seed, 0, stabilized);
  }
};

TEST_F(OddRunTest, PrioritiesComeFirstAndAPoolGivesEachThingOnce) {
  auto draw = [](int amount) {
    auto count = std::to_string(amount);
    return R"({"RoomsDefinitions": [{"Type": "RunPool", "_roomSetupRunPools": [{"_roomSetupRunPool": "Pair", "_minRewardsAmount": )" +
           count + R"(, "_maxRewardsAmount": )" + count + "}]}]}";
  };
  auto made = Generate(draw(1) + "," + draw(3) + "," + draw(1) + "," + draw(1),
                       R"(, "_rerollableSkillsAmount": 1, "_rerollableRewardsConfig": "CoinsForBest")");
  auto rooms = RoomsOf(made);
  ASSERT_EQ(rooms.size(), 3u) << ShownRooms(made);  // the fourth has nothing left but what is locked
  std::set<std::string> first{Shown(*rooms[0]), rooms[1]->RewardsOptions[0]->Id()};
  EXPECT_EQ(first, (std::set<std::string>{"FightForCoins", "Good"})) << "Best was exchanged";
  EXPECT_EQ(*rooms[0]->SelectedOption, *rooms[0]->RewardsOptions[0]) << "also where it was chosen already";
  EXPECT_EQ(rooms[1]->RewardsOptions.size(), 2u);
  EXPECT_EQ(Logged("Not enough room setups in the room definition to generate run pool"), 2);
}

TEST_F(OddRunTest, RoomsThatCannotBeAreLeftOutOfIt) {
  auto made = Generate(R"({"RoomsDefinitions": [{"Type": "Treasure"}]},
    {"RoomsDefinitions": [{"Type": "Other", "RoomSetups": ["LandingRoom"], "_otherTypeRewardsAmount": 2}]},
    {"RoomsDefinitions": [{"Type": "Other", "RoomSetups": ["LandingRoom"], "_requiresTracker": true, "_requiredTracker": "HasOtto"}]})");
  EXPECT_EQ(ShownRooms(made), "LastBoss ");
  EXPECT_EQ(made.CurrentAreaIndex, 1) << "the run begins where there is a room";
  EXPECT_EQ(Logged("A room without options was left out of the run"), 1);
  EXPECT_EQ(Logged("Not enough room setups in the room definition"), 1);
  EXPECT_TRUE(made.TreasureChestLoots.empty() && made.VictoryLoots.empty());
}

TEST_F(OddRunTest, AMerchantIsNoKindOfRoomButWhatOneHolds) {
  EXPECT_THROW(Generate(R"({"RoomsDefinitions": [{"Type": "Merchant"}]})"), ArgumentOutOfRange);
}

TEST_F(OddRunTest, SchoolsComeInTheOrderThatIsForcedAfterTheOneThatThePlayerChose) {
  using enum School;
  auto made = Generate("", R"(, "_forceSchoolOrder": true, "_schoolsOrder": ["Ice", "Light", "Combustion"])",
                       1, Light);
  EXPECT_EQ(made.AreasSetups[0].Schools, (std::vector{Light, Ice}));
  EXPECT_EQ(made.AreasSetups[1].Schools[0], Combustion);
  EXPECT_EQ(made.AreasSetups[1].Schools.size(), 2u) << "then any of them";
}

}  // namespace
}  // namespace game
