// What the player owns: how it changes, what it pays for, and how it comes back from a save.
#include <fmt/format.h>

#include "tests/game/app/test_analytics.h"
#include "tests/game/progression/progression_fixture.h"

namespace game {
namespace {

using namespace engine;

using InventoryTest = ProgressionTest;

TEST_F(InventoryTest, EveryChangeIsToldOnceToEverybody) {
  Author(
      {{"Soap", R"(ResourceConfig")"},
       {"Won", R"(TrackerConfig")"},
       {"Box", R"(RandomItemGeneratorConfig", "_amountOfItemsGenerated": 10, "_forceEvenDistribution": true,
                     "_generableItems": ["Soap", "Won"])"}});
  TestAnalytics analytics;
  std::string amounts;
  Inventory().OnItemAmountUpdated += {&analytics, [&](const IInventoryItemController& item, int before) {
                                        amounts += fmt::format("{} {}>{} ", item.Id(), before, item.Amount());
                                      }};
  struct Case {
    const char *item, *change, *amounts, *progress, *analytics;
  };
  for (auto [item, change, expectedAmounts, progress, told] :
       {Case{"Soap", "+0", "Soap 0>0 ", "22:0 ", ""},
        {"Soap", "+5", "Soap 0>5 ", "22:5 ", "Soap+5 run "},
        {"Soap", "=3", "Soap 5>3 ", "21:2 ", "Soap-2 run "},
        {"Soap", "-7", "Soap 3>-4 ", "21:7 ", "Soap-7 run "},
        {"Won", "+1", "Won 0>1 ", "22:1 ", "Won+1 run "},
        {"Won", "+1", "Won 1>2 ", "22:1 ", ""}}) {
    amounts = analytics.heard = "";
    int amount = std::atoi(change + 1);
    if (*change == '=')
      Inventory().SetItemAmount(item, amount, true, "run");
    else
      Inventory().UpdateItemAmount(item, *change == '-' ? -amount : amount, true, "run");
    EXPECT_EQ(amounts, expectedAmounts) << item << change;
    EXPECT_EQ(Heard(), progress) << item << change;
    EXPECT_EQ(analytics.heard, told) << item << change;
  }

  Inventory().SetItemAmount("Soap", 0, false);
  Inventory().SetItemAmount("Won", 0, false);
  Inventory().UpdateItemAmount("Box", 4, false);
  EXPECT_EQ(Inventory().AmountOf("Soap"), 20);
  EXPECT_EQ(Inventory().AmountOf("Won"), 20);
  EXPECT_FALSE(Inventory().Find("Box"));

  for (const char* unknown : {"Gold", ""})
    EXPECT_THROW(Inventory().UpdateItemAmount(unknown, 1, false), ArgumentInvalid) << unknown;
  EXPECT_EQ(Inventory().StackableItems.size(), 2u);
}

TEST_F(InventoryTest, WhoeverFailsToListenCostsThePlayerNothing) {
  Author({{"Soap", R"(ResourceConfig")"}});
  Inventory().OnItemAmountUpdated +=
      {&progression, [](auto&, int) { throw OperationInvalid("a screen is gone"); }};
  Inventory().UpdateItemAmount("Soap", 2, false);
  EXPECT_EQ(Heard(), "22:2 ");
  EXPECT_EQ(Logged("a screen is gone"), 1);
}

TEST_F(InventoryTest, APriceIsReckonedExactly) {
  Author({{"Soap", R"(ResourceConfig")"}, {"Chalk", R"(ResourceConfig")"}});
  auto cost = [&](const char* resource, int amount) {
    return ResourcesCostConfig(assets.Load<InventoryItemResourceConfig>(resource), amount);
  };
  Inventory().UpdateItemAmount("Soap", 10, false);
  EXPECT_TRUE(Inventory().HasEnoughCurrency("Soap", 10));
  EXPECT_FALSE(Inventory().HasEnoughCurrency("Soap", 11));
  EXPECT_FALSE(Inventory().HasEnoughCurrency("Chalk", 0)) << "it was never owned";
  EXPECT_TRUE(Inventory().HasEnoughCurrency(cost("Soap", 5), 2));
  EXPECT_FALSE(Inventory().HasEnoughCurrency(cost("Soap", 5), 3));
  EXPECT_FALSE(Inventory().HasEnoughCurrency(cost("Soap", 1 << 30), 4))
      << "four times that is more than an int";
  EXPECT_FALSE(Inventory().HasEnoughCurrency(cost("Soap", -1))) << "nobody is paid for buying";
  EXPECT_FALSE(Inventory().HasEnoughCurrency("Soap", -1));
  EXPECT_TRUE(Inventory().HasEnoughCurrencies({cost("Soap", 10), cost("Soap", 10)})) << "each alone";
  EXPECT_FALSE(Inventory().HasEnoughCurrencies({cost("Soap", 1), cost("Chalk", 1)}));

  Inventory().UpdateItemAmount(cost("Soap", 2), 3, false, "");
  EXPECT_EQ(Inventory().AmountOf("Soap"), 4);
  Inventory().UpdateItemAmount("Soap", std::numeric_limits<int>::max(), false);
  EXPECT_EQ(Inventory().AmountOf("Soap"), std::numeric_limits<int>::max());
}

TEST_F(InventoryTest, ComesBackFromASaveInItsOrderWhateverBecameOfItsItems) {
  Author(
      {{"Won", R"(TrackerConfig")"},
       {"Soap", R"(ResourceConfig")"},
       {"Seen", R"(CutsceneUnlockerConfig")"},
       {"Hammer",
        R"(ResourceConfig", "_isRechargingResource": true, "_baseMaxAmount": 5, "_minutesPerRecharge": 10)"},
       {"Box", R"(RandomItemGeneratorConfig", "_generableItems": ["Soap"])"}});
  DateTime before = now - Duration::OfHours(5);
  using enum TechnicalInventoryItemType;
  SerializableInventoryState saved{
      {{Resource, SerializableInventoryItemState{"Soap", 7}},
       {Resource, SerializableInventoryItemState{"Gone", 1}},
       {Resource, SerializableInventoryItemState{"Soap", 9}},
       {Resource, SerializableInventoryItemState{"Box", 1}},
       {Resource, SerializableInventoryItemState{"Won", 1}},
       {CutsceneUnlocker, SerializableCutsceneUnlockerState{{"Seen", 1}, true}},
       {RechargingResource, SerializableRechargingInventoryItemState{{"Hammer", 2}, before}}}};
  auto inventory = MakeShared<InventoryController>(&saved);
  EXPECT_EQ(Heard(), "");
  auto items = inventory->ToSerializable().StackableItems;
  ASSERT_EQ(items.size(), 4u);
  EXPECT_EQ(std::get<SerializableInventoryItemState>(items[0].Item).Amount, 7) << "the first of two";
  EXPECT_EQ(items[1].Type, Tracker) << "it was no tracker when it was saved";
  EXPECT_EQ(std::get<SerializableTrackerState>(items[1].Item).ObtainingTime, now);
  EXPECT_TRUE(std::get<SerializableCutsceneUnlockerState>(items[2].Item).HasWatchedCutscene);
  auto hammer = std::get<SerializableRechargingInventoryItemState>(items[3].Item);
  EXPECT_EQ(hammer.Amount, 2) << "it waits until it is asked to catch up";
  EXPECT_EQ(hammer.LastRechargeTime, before);
}

// Resources that recharge.

class RechargeTest : public InventoryTest {
 protected:
  void SetUp() override {
    Author(
        {{"Hammer",
          R"(ResourceConfig", "_isRechargingResource": true, "_baseMaxAmount": 5, "_minutesPerRecharge": 10,
                          "_trackerBonuses": [{"_tracker": "Member", "_maxAmountBonus": 2}])"},
         {"Broken", R"(ResourceConfig", "_isRechargingResource": true, "_baseMaxAmount": 5)"},
         {"Member", R"(TrackerConfig")"}});
  }
  int Hammers() const { return Inventory().AmountOf("Hammer"); }
};

TEST_F(RechargeTest, WholePeriodsCountAlsoWhileTheGameIsClosedAndTheRestStays) {
  for (auto [amount, minutes, expected] :
       {std::tuple(1, 35, 4), {4, 35, 5}, {5, 35, 5}, {7, 35, 7}, {1, -60, 1}}) {
    InventoryItemRechargingResourceController hammer(assets.Load<InventoryItemResourceConfig>("Hammer"),
                                                     amount, now - Duration::OfMinutes(minutes));
    hammer.RechargeResourceIfNecessary();
    EXPECT_EQ(hammer.Amount(), expected) << amount << " after " << minutes;
    if (amount < 5 && minutes > 0) EXPECT_EQ(hammer.LastRechargeTime(), now - Duration::OfMinutes(5));
  }
}

TEST_F(RechargeTest, GoesOnByItselfUntilItIsFull) {
  Inventory().UpdateItemAmount("Hammer", 4, false);
  PassMinutes(9);
  EXPECT_EQ(Hammers(), 4);
  PassMinutes(1);
  EXPECT_EQ(Hammers(), 5);
  PassMinutes(60);
  EXPECT_EQ(Hammers(), 5);

  Inventory().UpdateItemAmount("Hammer", -1, false);
  PassMinutes(5);
  Inventory().UpdateItemAmount("Hammer", -1, false);
  PassMinutes(5);
  EXPECT_EQ(Hammers(), 4) << "the second one changes nothing about the first";
  PassMinutes(10);
  EXPECT_EQ(Hammers(), 5);

  Inventory().UpdateItemAmount("Hammer", 2, false);
  Inventory().UpdateItemAmount("Hammer", -1, false);
  PassMinutes(60);
  EXPECT_EQ(Hammers(), 6) << "more than full is never taken back";

  Inventory().UpdateItemAmount("Broken", 1, false);
  PassMinutes(60);
  EXPECT_EQ(Inventory().AmountOf("Broken"), 1);
}

TEST_F(RechargeTest, AHigherMaximumIsFilledFromThatMomentOn) {
  Inventory().UpdateItemAmount("Hammer", 5, false);
  PassMinutes(600);
  Inventory().UpdateItemAmount("Member", 1, false);
  PassMinutes(9);
  EXPECT_EQ(Hammers(), 5);
  PassMinutes(1);
  EXPECT_EQ(Hammers(), 6);
  PassMinutes(600);
  EXPECT_EQ(Hammers(), 7);
}

// Cutscenes.

TEST_F(InventoryTest, WatchingACutsceneSparesThoseThatItOverridesAlsoInACircle) {
  Author({{"Long", R"(CutsceneUnlockerConfig", "_overriddenCutscenesTrackers": ["Short"])"},
          {"Short", R"(CutsceneUnlockerConfig", "_overriddenCutscenesTrackers": ["Shorter", "Long"])"},
          {"Shorter", R"(CutsceneUnlockerConfig")"},
          {"Other", R"(CutsceneUnlockerConfig")"}});
  auto config = [&](const char* key) { return assets.Load<InventoryItemCutsceneUnlockerConfig>(key); };
  Inventory().UpdateItemAmount("Other", 1, false);
  Inventory().SetCutsceneAsWatched(*config("Long"));
  for (auto [key, isWatched] :
       {std::pair("Long", true), {"Short", true}, {"Shorter", true}, {"Other", false}})
    EXPECT_EQ(Inventory().HasWatchedCutscene(*config(key)), isWatched) << key;
  EXPECT_EQ(Inventory().CutsceneUnlockers().size(), 4u);
}

}  // namespace
}  // namespace game
