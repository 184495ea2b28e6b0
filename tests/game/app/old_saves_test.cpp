// Somebody who last played years ago starts the game. What he has then was worked out by hand from the prices
// in content/app/start/save_upgrades.json.
#include "tests/game/save/old_saves.h"

#include <algorithm>
#include <set>

#include "engine/clock.h"
#include "engine/file_writer.h"
#include "engine/rounding.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "tests/game/app/start_fixture.h"

namespace game {
namespace {

using engine::DateTime;
using Records = engine::OrderedMap<std::string, Bytes>;
using Worn = engine::OrderedMap<std::string, std::string>;

using Kind = TechnicalInventoryItemType;
const int64_t LongAgo = DateTime(2025, 5, 22, 4, 0).Ticks();  // ten days before the monthly packs moved

Bytes Thing(const char* id, int amount) { return BytesOf(Kind::Resource, id, amount); }
Bytes Sign(const char* id) { return BytesOf(Kind::Tracker, id, 1, LongAgo); }
Bytes Inventory(const std::vector<Bytes>& items, const std::vector<Bytes>& gear = {}) {
  Writer record;
  for (const auto* list : {&items, &gear}) {
    record.Write(static_cast<int32_t>(list->size()));
    for (const auto& entry : *list) record.Raw(entry);
  }
  return record.ToBytes();
}
Bytes Unlocked(int type, bool isSceneWatched) { return BytesOf(type, true, isSceneWatched); }

struct OldSavesTest : StartTest {
  const std::filesystem::path save = folder / "phone" / "progress.udf";

  void Put(const Bytes& bytes) const {
    std::filesystem::create_directories(save.parent_path());
    ASSERT_EQ(engine::WriteWhole(save, bytes), "");
  }
  Bytes OnDisk() const {
    Bytes bytes;
    EXPECT_EQ(engine::ReadWhole(save, bytes), "");
    return bytes;
  }
  void Enter() {
    StartGame();
    Wait([] { return IsAsked() || CanEnter(); }, 20);
    if (IsAsked()) Tap("buttons/continue");
    EXPECT_LT(Wait(CanEnter, 30), 14) << log;
  }
  void Restore() {
    Managers::SaveManager->StartRoutine(Managers::SaveManager->UseBackupSaveFile({}));
    Run(2);
    EXPECT_LT(Wait(CanEnter, 30), 14) << log;
  }

  static std::string Joined(const std::multiset<std::string>& words) {
    std::string text;
    for (const auto& word : words) text += (text.empty() ? "" : ", ") + word;
    return text;
  }
  // Beside the pet, the tickets and the hammers that everybody has.
  static std::string Items() {
    std::multiset<std::string> items;
    for (const auto& [id, item] : Managers::Progression->Inventory->StackableItems)
      if (id != "HasWick" && !id.ends_with("Ticket") && item->TechnicalItemType() != Kind::RechargingResource)
        items.insert(item->Amount() == 1 ? id : id + " " + std::to_string(item->Amount()));
    return Joined(items);
  }
  static std::string Gear() {
    std::multiset<std::string> gear;
    for (const auto& [id, piece] : Managers::Progression->Gear->Gears)
      gear.insert(id + ":" + piece->Id() + " " + piece->GearRarity()->Id());
    return Joined(gear);
  }
  static std::string Slots() {
    std::multiset<std::string> slots;
    for (const auto& [slot, level] : Managers::Progression->Gear->GearLevelBySlot)
      if (level > 0) slots.insert(slot + " " + std::to_string(level));
    return Joined(slots);
  }
  static std::string WornByHob() {
    std::multiset<std::string> worn;
    for (const auto& [slot, gear] : Managers::Progression->Guild->Characters.At("CharacterTeral")->GearState)
      if (gear) worn.insert(slot + ":" + gear->InstanceId);
    return Joined(worn);
  }
  static int ClaimedSteps() {
    return static_cast<int>(
        std::ranges::count_if(Managers::Progression->BeginnerJourney->Missions,
                              [](const auto& step) { return step->AreRewardsClaimed(); }));
  }
};

struct OldSave {
  const char* Version;
  Records Held;
  const char *Items, *Gear = "", *Slots = "", *WornByHob = "";
  int ClaimedSteps = 0, MaxAscension = -1;
};

const OldSave Saves[] = {
    // Hob had begun the story, and had Ilka: what was unlocked are signs now, and the apprenticeship is paid
    // again up to its fourth step. Half of the marrow stays.
    {"1.2.0",
     {{"Mechanics",
       BytesOf(4, Unlocked(6, true), Unlocked(2, true), Unlocked(31, true), Unlocked(61, false))}},
     "BeatChapter1, BeatIntroduction, Crystals 20, HasIlka, Marrow 50, SawMrsTrivetsWelcome, Soap, Spoons 0, "
     "Whistles",
     "",
     "",
     "",
     4,
     0},

    // Purifiers by 3; 250 : 100 x 15 cloth, and nothing for 6 of the other; 65 scrolls make 3 spoons, in
    // place
    // of those before; 100 marrow from the exploration; of five hats the best two stay, and a lost monocle is
    // paid for. Then 24 levels of Hob: 540 marrow and 28 scrolls. Spoons x 0.75, cloth x 0.75, marrow x 0.5.
    // Then the levels of three hats: 75 marrow and 15 cloth.
    {"2.0.0",
     {{"Inventory",
       Inventory({Thing("Marrow", 40), Thing("Soap", 10), Thing("Spoons", 5),
                  Thing("4a871875-eb70-4962-bed9-a1bf75755773", 250),
                  Thing("3e7015a1-b227-4b90-a4de-a66d697cd93a", 6),
                  Thing("b1abac2f-20cf-4d4f-ad0b-9d5a6a7dcc32", 65)},
                 {OldGear("Alchemist_Monocle", 0, "Rare", 5, {}, "lost"),
                  OldGear("ConjurerGloves", 3, "Common", 5, {}, "gloves"),
                  OldGear("MasterHat", 1, "Rare", 5, {}, "a"), OldGear("MasterHat", 9, "Rare", 5, {}, "b"),
                  OldGear("MasterHat", 2, "Rare", 5, {}, "c"), OldGear("MasterHat", 7, "Rare", 5, {}, "d"),
                  OldGear("MasterHat", 5, "Rare", 5, {}, "e")})},
      {"Exploration", BytesOf(1, "fd119794-0ce4-43b5-a0a3-1f2e53be531e")},
      {"Characters", BytesOf(1, "CharacterTeral", Worn{{"Hat", "a"}, {"Gloves", "gloves"}}, 3, 7)}},
     "Cloth 43, Marrow 415, Patches 16, Soap 4, Spoons 6",
     "b:MasterHat Rare, d:MasterHat Rare, gloves:MasterGloves Common",
     "Gloves 3, Hat 9",
     "Gloves:gloves"},

    // Rings became gloves, and nobody wears boots on the head.
    {"2.3.0",
     {{"Inventory", Inventory({}, {OldGear("MasterBoots", 4, "Rare", 5, {}, "boots"),
                                   OldGear("MasterRing", 6, "Epic", 5, {}, "ring")})},
      {"Characters", BytesOf(1, "CharacterTeral", Worn{{"Hat", "boots"}, {"Gloves", "ring"}}, 0, 0)}},
     "Marrow 0, Spoons 0",
     "boots:MasterBoots Rare, ring:MasterGloves Epic",
     "Boots 4, Gloves 6",
     "Gloves:ring"},

    // Two chapters won; 53 levels: 2052 marrow and 99 scrolls, and 6 scrolls beside them. 1526 = 3052 : 2;
    // 10 spoons x 0.75 = 7.5, so 8, and 10.5 potions, so 10.
    {"3.1.0",
     {{"Inventory",
       Inventory({Sign("BeatChapter1"), Sign("BeatChapter2"), Thing("Marrow", 1000), Thing("Spoons", 10),
                  Thing("Leather", 8), Thing("d464c211-d8ad-4c9e-9171-ebe53a32c587", 6)})},
      {"Progression", BytesOf(9, 5, 40, 0, 0, "CharacterSelwen", true)},
      {"Characters", BytesOf(1, "CharacterTeral", Worn(), 2, 13)}},
     "BeatChapter1, BeatChapter2, HasIlka, Leather 6, Marrow 1526, Spoons 18, Whistles",
     "",
     "",
     "",
     8,
     1},

    // The better charm gives its level to the place: 110 marrow and 15 brass for the other. Thirteen levels
    // of
    // a pet: 198 marrow and 16 bells.
    {"4.1.0",
     {{"Inventory", Inventory({}, {OldGear("MasterCharm", 25, "Epic", 5, BytesOf(true), "m"),
                                   OldGear("ConjurerCharm", 15, "Rare", 5, BytesOf(false), "c")})},
      {"Pets", BytesOf("", 0, 0, 0, 0, 1, "HasWick", 2, 3)}},
     "Bells 16, Brass 15, Marrow 308",
     "c:ConjurerCharm Rare, m:MasterCharm Epic",
     "Charm 25"},
};

TEST_F(OldSavesTest, WhatTheyHeldIsWorthSomethingTodayOnce) {
  for (const auto& old : Saves) {
    SCOPED_TRACE(old.Version);
    if (app) Quit();
    std::filesystem::remove_all(save.parent_path());
    Put(SaveOf(old.Version, old.Held));
    for (std::string start : {"first", "second", "restored"}) {
      SCOPED_TRACE(start);
      start == "restored" ? Restore() : Enter();
      EXPECT_EQ(Items(), old.Items);
      EXPECT_EQ(Gear(), old.Gear);
      EXPECT_EQ(Slots(), old.Slots);
      EXPECT_EQ(WornByHob(), old.WornByHob);
      EXPECT_EQ(ClaimedSteps(), old.ClaimedSteps);
      EXPECT_EQ(Managers::Progression->GetCurrentCharacterExplorationProgression().MaxAscensionBeaten,
                old.MaxAscension);
    }
    EXPECT_EQ(errors, 0) << log;
  }
}

TEST_F(OldSavesTest, WhatIsWorthTheSameComesThroughFromEveryVersion) {
  for (const char* version : {"1.0.0", "1.1.0", "1.2.0", "1.3.0", "2.0.0", "2.1.0", "2.3.0", "2.4.0",
                              "2.4.30", "2.4.35", "2.4.40", "3.0.0", "3.1.0", "4.0.0", "4.1.0"}) {
    SCOPED_TRACE(version);
    if (app) Quit();
    std::filesystem::remove_all(save.parent_path());
    Put(SaveOf(version, {{"Inventory", Inventory({Thing("Crystals", 25), Sign("HasOtto")})}}));
    Enter();
    const auto& inventory = *Managers::Progression->Inventory;
    EXPECT_EQ(inventory.AmountOf("Crystals"), 25);
    EXPECT_TRUE(inventory.HasTracker("HasOtto"));
    EXPECT_EQ(errors, 0) << log;
  }
}

TEST_F(OldSavesTest, OneOfTheTwoNewScenesIsStillToBeSeen) {
  for (bool wasWatched : {true, false}) {
    SCOPED_TRACE(wasWatched);
    if (app) Quit();
    std::filesystem::remove_all(save.parent_path());
    Put(SaveOf("1.3.0", {{"Inventory",
                          Inventory({BytesOf(Kind::CutsceneUnlocker, "SawChapter1End", 1, wasWatched)})}}));
    Enter();
    auto isWatched = [](const char* id) {
      return Managers::Progression->Inventory->GetCutsceneUnlocker(id)->HasWatchedCutscene();
    };
    EXPECT_TRUE(isWatched("SawChapter1End"));
    EXPECT_EQ(isWatched("SawMrLintWrite"), wasWatched);
    EXPECT_EQ(isWatched("SawMrsTrivetsGate"), !wasWatched);
  }
}

TEST_F(OldSavesTest, MonthlyPacksGoOn) {
  auto daysAgo = [](const char* pack) {
    auto item = engine::Assets::Current().Load<CashShopItemConfig>(pack);
    auto date = Managers::CashShop->GetItemController(item)->LastPurchaseDate;
    return engine::RoundHalfEven((engine::GameClock.LocalNow() - date).TotalDays());
  };
  // It was bought ten days before the update: twenty are left.
  Put(SaveOf("2.4.30", {{"Inventory", Inventory({Sign("HasThirtyDays")})}}));
  Enter();
  EXPECT_EQ(daysAgo("ThirtyDaysProduct"), 10);

  Quit();
  std::filesystem::remove_all(save.parent_path());
  Put(SaveOf("2.4.35", {{"CashShop", BytesOf(1, "MonthlyPack", LongAgo, LongAgo, 1, true, true, 0, false)}}));
  Enter();
  EXPECT_EQ(daysAgo("MonthlyPackProduct"), 0);
}

TEST_F(OldSavesTest, ABrokenConfigLeavesTheFileAsItIsAndSaysSo) {
  Build("BUILD_TYPE=PROD");
  auto file = content / "app/start/save_upgrades.json";
  std::ifstream in(file);
  std::string text(std::istreambuf_iterator<char>(in), {});
  std::string gloves = "\"MasterGloves\", ";
  ASSERT_NE(text.find(gloves), text.npos);
  std::ofstream(file) << text.replace(text.find(gloves), gloves.size(), "");

  auto old =
      SaveOf("2.0.0",
             {{"Inventory", Inventory({Thing("Marrow", 40)}, {OldGear("ConjurerGloves", 3, "Common", 5)})}});
  Put(old);
  StartGame();
  Wait(IsAsked, 20);
  Tap("buttons/continue");
  EXPECT_LT(Wait([] { return IsThere("buttons/okay"); }, 10), 5);
  EXPECT_TRUE(HasLogged("there is no novice gear for Gloves")) << log;
  Tap("buttons/okay");
  Run(20);
  EXPECT_FALSE(CanEnter());
  Managers::SaveManager->SaveCurrentProgressionInLocal();
  Quit();
  EXPECT_EQ(OnDisk(), old);
}

}  // namespace
}  // namespace game
