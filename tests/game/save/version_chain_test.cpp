#include "game/save/version_chain.h"

#include <gtest/gtest.h>

#include "engine/errors.h"
#include "game/save/save_file.h"
#include "tests/game/save/hex.h"
#include "tests/game/save/old_saves.h"

namespace game {
namespace {

using Texts = std::vector<std::string>;
using Longs = std::vector<int64_t>;
using Flags = engine::OrderedMap<std::string, bool>;
using Amounts = engine::OrderedMap<std::string, int32_t>;
using Pairs = engine::OrderedMap<std::string, std::string>;
using Records = engine::OrderedMap<std::string, Bytes>;

const engine::DateTime Now(2024, 3, 31, 12, 0);
const int64_t MonthAgo = engine::DateTime(2024, 2, 29, 12, 0).Ticks();

const Bytes OldMission = BytesOf(true, Amounts{{"goal", 3}});

struct StepCase {
  const char* From;
  Records Old, Next;
  engine::OrderedMap<std::string, Fact> Found = {};  // beside the mark of the step itself
};

const StepCase Steps[] = {
    {"1.1.0", {{"BattlePass", BytesOf(Amounts())}}, {{"BattlePass", BytesOf(0, Amounts())}}},
    {"1.1.0",
     {{"Mechanics", BytesOf(1, 11, true, false)}, {"Exploration", BytesOf(7, Texts{"a"})}},
     {{"Mechanics", BytesOf(1, 11, true, false)}, {"Exploration", BytesOf(7, Texts{"a"})}}},

    {"1.2.0",
     {{"Progression", BytesOf(true, false, 1, 2, 3, true, 1, "hero", 4, 5, 1, 6, 7, "hero", int64_t(8), 1,
                              "capsule", 9, "hero", Ints{10}, true)}},
     {{"Progression", BytesOf(1, 2, 3, 1, "hero", 4, 5, 1, "capsule", 9, "hero", Ints{10}, true)}}},
    {"1.2.0",
     {{"Mechanics", BytesOf(2, 11, true, false, 99, false, true)}},
     {},
     {{"1.2.0_BlacksmithInHub_isUnlocked", true},
      {"1.2.0_BlacksmithInHub_hasUnlockCutsceneBeenWatched", false},
      {"1.2.0_99_isUnlocked", false},
      {"1.2.0_99_hasUnlockCutsceneBeenWatched", true}}},
    {"1.2.0",
     {{"Scenario", BytesOf(Ints{3, 0, 5})}},
     {{"Scenario", {}}},
     {{"1.2.0_hasWatchedFirstCutscene", true}}},
    {"1.2.0",
     {{"Scenario", BytesOf(Ints())}},
     {{"Scenario", {}}},
     {{"1.2.0_hasWatchedFirstCutscene", false}}},
    {"1.2.0", {{"Affixes", BytesOf(7, Texts{"a"})}}, {{"Affixes", BytesOf(Texts{"a"})}}},
    {"1.2.0",
     {{"BeginnerJourney", BytesOf(7, 1, Amounts{{"goal", 3}}, true)},
      {"OldPeriodic", BytesOf(1, "mission", 4, int64_t(5), Texts{"x"}, true)}},
     {}},

    {"1.3.0",
     {{"CashShop", BytesOf(int64_t(5), 1, "daily", true)}},
     {{"CashShop", BytesOf(int64_t(5), 0, 0)}}},
    {"1.3.0", {{"Exploration", BytesOf(Texts{"a"})}}, {{"Exploration", BytesOf(Texts{"a"})}}},

    {"2.0.0",
     {{"Progression", BytesOf(1, 2, 3, 0, 0, "hero", Ints{10}, true)}},
     {{"Progression", BytesOf(1, 2, 3, 0, 0, "hero", true)}}},
    {"2.0.0",
     {{"Ascension", BytesOf(2, true, OldMission, false)},
      {"Exploration", BytesOf(Texts{"fd119794-0ce4-43b5-a0a3-1f2e53be531e", "unknown",
                                    "3137dbc4-b724-483a-a95a-7f4affd2ab84"})}},
     {},
     {{"2.0.0_ShardsRefund", 5100}}},
    {"2.0.0",
     {{"BattlePass", BytesOf(3, 1, "level", Flags{{"free", true}}, Flags{{"premium", false}})}},
     {{"BattlePass", BytesOf(-1, 0)}}},
    {"2.0.0",
     {{"CashShop", BytesOf(int64_t(5), 1, "a", int64_t(6), 7, true, 1, "b", int64_t(8), 9, false)}},
     {{"CashShop", BytesOf(1, "b", int64_t(8), 9, false, 0)}}},
    {"2.0.0",
     {{"WeeklyRun", BytesOf(4, Ints{1}, int64_t(9), 1, "hero", 3, 1.5f, Ints{1, 2, 3})}},
     {{"WeeklyRun", BytesOf(4, Ints{1}, int64_t(9), 1, "hero", 3, 1.5f)}}},
    {"2.0.0",
     {{"PeriodicMissions", BytesOf(1, 0, int64_t(5), OldMission, 1, "goal", 6, true)}},
     {{"PeriodicMissions", BytesOf(1, 0, MonthAgo, false, Amounts(), 0)}}},
    {"2.0.0",
     {{"Inventory",
       BytesOf(4, 1, "b1abac2f-20cf-4d4f-ad0b-9d5a6a7dcc32", 2, 3, "65a95f36-d851-4993-add3-ea8f213a2974", 3,
               int64_t(8), 0, "4a871875-eb70-4962-bed9-a1bf75755773", 4, 5, "cutscene", 1, true, 3,
               OldGear("Hasty_Monocle", 1, "rare", 5), OldGear("Tactitian_Chestpiece", 1, "rare", 5),
               OldGear("Hasty_Ring", 1, "rare", 5))}},
     {{"Inventory",
       BytesOf(4, 1, "b1abac2f-20cf-4d4f-ad0b-9d5a6a7dcc32", 2, 3, "65a95f36-d851-4993-add3-ea8f213a2974", 3,
               int64_t(8), 0, "4a871875-eb70-4962-bed9-a1bf75755773", 4, 5, "cutscene", 1, true, 3,
               OldGear("Hasty_Monocle", 1, "rare", 5), OldGear("Tactitian_Chestpiece", 1, "rare", 5),
               OldGear("Hasty_Ring", 1, "rare", 5))}},
     {{"2.0.0_RemovedScrollsAmount", 5},
      {"2.0.0_RemovedResourcesAmount_4a871875-eb70-4962-bed9-a1bf75755773", 4},
      {"2.0.0_GearToRefund_rare", 2}}},

    {"2.3.0",
     {{"Inventory", BytesOf(0, 4, OldGear("Ring_Ring", 1, "r", 5), OldGear("Ring", 2, "r", 11),
                            OldGear("ring", 3, "r", 5), OldGear("Boots", 4, "r", 5))}},
     {{"Inventory", BytesOf(0, 4, OldGear("Gloves_Gloves", 1, "r", 5), OldGear("Ring", 2, "r", 11),
                            OldGear("ring", 3, "r", 5), OldGear("Boots", 4, "r", 5))}}},
    {"2.3.0",
     {{"PeriodicMissions", BytesOf(1, 1, int64_t(5), OldMission, 1, "goal", 6, true)}},
     {{"PeriodicMissions", BytesOf(1, 1, MonthAgo, false, Amounts(), 0)}}},

    {"2.4.0",
     {{"Inventory", BytesOf(0, 1, OldGear("Boots", 1, "r", 5))}},
     {{"Inventory", BytesOf(0, 1, OldGear("Boots", 1, "r", 5, BytesOf(false)))}}},

    {"2.4.30",
     {{"CashShop", BytesOf(2, "a", int64_t(6), 7, true, "b", int64_t(8), 9, false, 1, "a", Longs{5})}},
     {{"CashShop", BytesOf(2, "a", int64_t(6), int64_t(0), 7, true, true, "b", int64_t(8), int64_t(0), 9,
                           false, false, 1, "a", Longs{5}, false)}}},

    {"3.1.0",
     {{"Progression", BytesOf(1, 2, 3, 0, 0, "hero", true)}},
     {{"Progression", BytesOf(1, 2, 3, 0, 0, true)}},
     {{"CurrentCharacterId", "hero"}}},
    {"3.1.0",
     {{"StoryMode", BytesOf(1, 2, OldMission, OldMission)},
      {"FractureMode", BytesOf(1, OldMission, 1, OldMission)},
      {"BeginnerJourney", BytesOf(7, 1, Amounts{{"goal", 3}}, true)},
      {"PeriodicMissions", BytesOf(1, 2, int64_t(5), OldMission, 1, OldMission)},
      {"WeeklyRun", BytesOf(4, Ints{1}, int64_t(9), 1, "hero", 3, 1.5f)},
      {"CurrentEventMode", BytesOf(OldMission, 1, OldMission)},
      {"HiddenMissions", BytesOf(2, OldMission, OldMission)}},
     {{"StoryMode", BytesOf(0, 0)},
      {"FractureMode", BytesOf(0)},
      {"BeginnerJourney", BytesOf(0)},
      {"PeriodicMissions", BytesOf(1, 2, MonthAgo, 0, 0)},
      {"CurrentEventMode", BytesOf(0, false, 1, OldMission)},
      {"HiddenMissions", BytesOf(0)}}},
    {"3.1.0",
     {{"Pets", BytesOf("skin", Texts{"gone"}, Amounts{{"tier", 4}}, 1, "pet", true, 2, 3)}},
     {{"Pets", BytesOf("skin", Amounts{{"tier", 4}}, 0, 1, "pet", 2, 3)}}},
    {"3.1.0",
     {{"Inventory", BytesOf(1, 3, "d464c211-d8ad-4c9e-9171-ebe53a32c587", 6, int64_t(8), 0)}},
     {{"Inventory", BytesOf(1, 3, "d464c211-d8ad-4c9e-9171-ebe53a32c587", 6, int64_t(8), 0)}},
     {{"3.1.0_CharacterScrollsAmount", 6}}},

    {"4.0.0",
     {{"Pets", BytesOf("skin", Amounts{{"tier", 4}}, 1, "pet", int64_t(5), 1, "pet", 2, 3)}},
     {{"Pets", BytesOf("skin", Amounts{{"tier", 4}}, 1, "pet", int64_t(5), 0, 0, 1, "pet", 2, 3)}}},

    {"4.1.0",
     {{"Inventory", BytesOf(1, 1, "coin", 6, 1, OldGear("Boots", 7, "r", 5, BytesOf(true)))}},
     {{"Inventory", BytesOf(1, 1, "coin", 6)},
      {"Gear", BytesOf(1, "Boots", 1, "instance", "r", 5, Ints{1, 2}, Ints{3}, true, 0, "")}},
     {{"4.1.0|gearLevel|Boots|instance", 7}}},

    {"4.2.0",
     {{"CurrentEventMode", BytesOf(5, true, 1, OldMission)},
      {"Gear", BytesOf(0, Amounts{{"feet", 2}}, "set")}},
     {{"CurrentEventMode", BytesOf(0, 1, OldMission)}, {"Gear", BytesOf(0, Amounts{{"feet", 2}}, "set")}}},
};

TEST(VersionChain, EachStepChangesWhatItMust) {
  for (auto& step : Steps) {
    Facts found;
    auto next = UpgradeToNextVersion(SaveOf(step.From, step.Old), Now, found);

    auto expected = step.Next;
    if (std::string(step.From) == "3.1.0") expected.Add("Guild", BytesOf("", 0));
    auto version = Reader(next).Read<std::string>();
    std::string about = fmt::format("{} from {}", step.Old.begin()->first, step.From);
    EXPECT_EQ(Hex(next), Hex(SaveOf(version, expected))) << about;
    EXPECT_TRUE(found.Remove(std::string(step.From) + "_upgraded")) << about;
    EXPECT_EQ(found, step.Found) << about;
  }
}

TEST(VersionChain, CharactersKeepTwoThirdsOfTheirLevelsAndThenTheirStars) {
  struct {
    int stars, level, newStars, newLevel;
  } cases[] = {{3, 7, 1, 4}, {9, 9, 3, 6}, {0, 0, 0, 0}};
  for (auto& c : cases) {
    Facts found;
    auto next = UpgradeToNextVersion(
        SaveOf("2.0.0", {{"Characters", BytesOf(1, "hero", Pairs{{"feet", "x"}}, c.stars, c.level)}}), Now,
        found);
    EXPECT_EQ(
        next,
        SaveOf("2.1.0", {{"Characters", BytesOf(1, "hero", Pairs{{"feet", "x"}}, c.newStars, c.newLevel)}}));
  }

  Facts found;
  auto next = UpgradeToNextVersion(
      SaveOf("3.1.0", {{"Characters", BytesOf(2, "a", Pairs(), 2, 13, "b", Pairs(), 2, 13)}}), Now, found);
  EXPECT_EQ(next, SaveOf("4.0.0", {{"Guild", BytesOf("", 2, "a", Pairs(), 0, 2, "b", Pairs(), 0, 2)}}));
  int levels = 0;
  for (auto& [key, value] : found)
    if (key.starts_with("3.1.0_OldCharacterLevel_")) levels += std::get<int32_t>(value);
  EXPECT_EQ(levels, 2 * 53);
}

TEST(VersionChain, PetsOfOneLevelLeaveAFactEach) {
  Facts found;
  auto next = UpgradeToNextVersion(
      SaveOf("4.1.0", {{"Pets", BytesOf("", 0, 0, 0, 0, 2, "a", 2, 3, "b", 2, 3)}}), Now, found);
  EXPECT_EQ(next, SaveOf("4.2.0", {{"Pets", BytesOf("", 0, 0, 0, 0, 2, "a", 2, "b", 2, Ints{0, 0, 0})}}));
  std::vector<Fact> levels;
  for (auto& [key, value] : found)
    if (key.starts_with("4.1.0_petLevel_")) levels.push_back(value);
  EXPECT_EQ(levels, (std::vector<Fact>{"2_3", "2_3"}));
}

Bytes Upgrade(const Bytes& body, Facts& found) {
  std::vector<SaveBackup> backups;
  return UpgradeSaveFile(body, Now, found, backups);
}
// Only so far: what a version looked like never changes.
Bytes UpgradeTo(std::string_view version, Bytes body, Facts& found) {
  while (Reader(body).Read<std::string>() != version) body = UpgradeToNextVersion(body, Now, found);
  return body;
}

SerializableFullSaveState ReadCurrent(const Bytes& body) {
  Reader reader(body);
  EXPECT_EQ(reader.Read<std::string>(), CurrentSaveVersion);
  auto save = reader.Read<SerializableFullSaveState>();
  EXPECT_EQ(reader.Remaining(), 0u);
  return save;
}

TEST(VersionChain, EveryVersionReachesTheCurrentOne) {
  const char* versions[] = {"1.0.0",  "1.1.0",  "1.2.0",  "1.3.0", "2.0.0", "2.1.0", "2.3.0", "2.4.0",
                            "2.4.30", "2.4.35", "2.4.40", "3.0.0", "3.1.0", "4.0.0", "4.1.0", "4.2.0"};
  for (size_t i = 0; i < std::size(versions); ++i) {
    Facts found;
    Bytes item = BytesOf(1, 1, "coin", 6), gear = i < 15 ? BytesOf(0) : Bytes();
    auto save = ReadCurrent(Upgrade(SaveOf(versions[i], {{"Inventory", BytesOf(item, gear)}}), found));
    EXPECT_EQ(HexOf(save.Inventory), Hex(BytesOf(true, item))) << versions[i];
    EXPECT_EQ(save.Gear.has_value(), i < 15) << versions[i];
    for (size_t j = 0; j < std::size(versions); ++j)
      EXPECT_EQ(found.Contains(std::string(versions[j]) + "_upgraded"), j >= i) << versions[i] << versions[j];
    EXPECT_EQ(found.Contains("1.0.0_updateBeginnerJourney"), i == 0);
  }
}

// A player of the first days comes back.
TEST(VersionChain, AFullOldSaveKeepsWhatWasEarned) {
  auto old = SaveOf("1.0.0", {{"Progression", BytesOf(true, true, 30, 20, 400, true, 1, "hero", 4, 12, 0, 1,
                                                      "capsule", 9, "hero", Ints{1}, true)},
                              {"Mechanics", BytesOf(1, 41, true, true)},
                              {"Inventory", BytesOf(2, 1, "coin", 600, 3, "tracker", 1, int64_t(8), 1,
                                                    OldGear("Hasty_Ring", 12, "r", 5))},
                              {"Scenario", BytesOf(Ints{0})},
                              {"Characters", BytesOf(1, "hero", Pairs{{"hands", "instance"}}, 4, 8)},
                              {"Affixes", BytesOf(1, Texts{"fire"})},
                              {"Exploration", BytesOf(1, Texts{"2f237e01-db21-4cf6-bb64-e01bfa0d82f3"})},
                              {"BeginnerJourney", BytesOf(2, 1, Amounts{{"goal", 1}}, true)},
                              {"OldPeriodic", BytesOf(1, "daily", 4, int64_t(5), Texts{"x"}, true)},
                              {"BattlePass", BytesOf(1, "level", Flags{{"free", true}}, Flags())},
                              {"CashShop", BytesOf(int64_t(5), 1, "daily", true)}});
  Facts found;
  EXPECT_EQ(
      Hex(UpgradeTo("4.3.0", old, found)),
      Hex(SaveOf("4.3.0", {{"Progression", BytesOf(30, 20, 400, 1, "hero", 4, 12, 1, "capsule", 9, true)},
                           {"Inventory", BytesOf(2, 1, "coin", 600, 3, "tracker", 1, int64_t(8))},
                           {"Gear", BytesOf(1, "Hasty_Gloves", 1, "instance", "r", 5, Ints{1, 2}, Ints{3},
                                            false, 0, "")},
                           {"Scenario", {}},
                           {"Guild", BytesOf("", 1, "hero", Pairs{{"hands", "instance"}}, 0, 1)},
                           {"Affixes", BytesOf(Texts{"fire"})},
                           {"BattlePass", BytesOf(-1, 0)},
                           {"CashShop", BytesOf(0, 0, false)}})));

  EXPECT_EQ(found.At("1.2.0_CashShop_isUnlocked"), Fact(true));
  EXPECT_EQ(found.At("2.0.0_ShardsRefund"), Fact(150));
  EXPECT_EQ(found.At("CurrentCharacterId"), Fact("hero"));
  EXPECT_EQ(found.At("4.1.0|gearLevel|Hasty_Gloves|instance"), Fact(12));

  std::vector<SaveBackup> backups;
  UpgradeSaveFile(old, Now, found, backups);
  EXPECT_EQ(backups.front().Version, "1.1.0") << "a save of 1.0.0 has its form";
  EXPECT_EQ(backups.front().Body, old);
  EXPECT_EQ(backups.back().Version, std::rbegin(SaveVersions)[1]);

  for (size_t length = 0; length < old.size(); ++length)
    EXPECT_THROW(Upgrade(Bytes(old.begin(), old.begin() + length), found), ReadError) << length;
}

// Small files of several versions, which also feed the fuzzer.
TEST(VersionChain, StoredSavesStayReadable) {
  const SaveKey key(std::string(32, 'k'));
  for (const auto& stored : std::filesystem::directory_iterator("tests/fuzz/save_seeds")) {
    if (stored.path().filename() == "run") continue;
    Bytes file;
    EXPECT_EQ(engine::ReadWhole(stored.path(), file), "");
    auto save = DecodeFullSave(file, key, Now);
    ASSERT_TRUE(std::holds_alternative<LoadedSave>(save))
        << stored.path() << ": " << std::get<UnreadableSave>(save).Place;
    EXPECT_EQ(std::get<LoadedSave>(save).FullSave.Inventory->StackableItems[0].Type,
              TechnicalInventoryItemType::Resource);
  }
}

TEST(VersionChain, LostVersionsBecomeNewSavesAndUnknownOnesAreRefused) {
  Facts found;
  for (const char* lost : {"0.7.2", "0.7", "0.1.12"})
    EXPECT_EQ(HexOf(ReadCurrent(Upgrade(BytesOf(lost, "whatever"), found))),
              HexOf(SerializableFullSaveState()))
        << lost;
  EXPECT_TRUE(found.empty());
  std::vector<SaveBackup> backups;
  auto lost = BytesOf("0.5.0", "whatever");
  UpgradeSaveFile(lost, Now, found, backups);
  ASSERT_EQ(backups.size(), 1u);
  EXPECT_EQ(backups[0].Body, lost);  // one flipped bit is enough to make a "0.3.0" of today's save
  for (const char* unknown : {"2.2.0", "0.7.3", "4.3", "99.0.0", "", " ", "save", "1..0", "-1.0.0"})
    EXPECT_THROW(Upgrade(BytesOf(unknown, Bytes(100)), found), ReadError) << unknown;
}

TEST(VersionChain, ItemsOfUnknownKindsAreRefused) {
  Facts found;
  auto upgrade = [&](const char* version, int kind) {
    UpgradeToNextVersion(SaveOf(version, {{"Inventory", BytesOf(1, kind, "item", 6, int64_t(0), 0)}}), Now,
                         found);
  };
  EXPECT_NO_THROW(upgrade("1.3.0", 4));
  EXPECT_THROW(upgrade("1.2.0", 4), ReadError);
  EXPECT_THROW(upgrade("1.3.0", 6), ReadError);
}

TEST(VersionChain, VersionsCompareByTheirNumbers) {
  EXPECT_TRUE(IsOlderVersion("2.9.0", "2.10.0"));
  EXPECT_FALSE(IsOlderVersion("2.10.0", "2.9.0"));
  EXPECT_TRUE(IsOlderVersion("4.3", "4.3.0"));
  EXPECT_FALSE(IsOlderVersion("4.3.0", "4.3.0"));
  EXPECT_TRUE(IsOlderVersion("", "1.0"));
  EXPECT_FALSE(IsOlderVersion("1.0", " "));
  EXPECT_FALSE(IsOlderVersion("beta", ""));
  EXPECT_THROW(IsOlderVersion("1.x", "1.0"), engine::ArgumentInvalid);
}

}  // namespace
}  // namespace game
