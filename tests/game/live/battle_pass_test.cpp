// The season book, in the game itself.
#include "engine/clock.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/live/battle_pass_controller.h"
#include "game/live/battle_pass_ui_handler.h"
#include "game/live/missions/mission_controller.h"
#include "game/progression/gear_system_controller.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class BattlePassTest : public ScreensTest {
 protected:
  BattlePassTest() {
    now = DateTime(2024, 1, 31, 12);  // the second season's first day
    Give("BeatChapter2");
    Restart();
    now = now.AddDays(1);
    Restart();
  }

  static BattlePassController& Book() { return *Managers::Progression->CurrentBattlePass; }
  static void Stamp(int amount) { Give("Stamps", amount); }
  static RewardState StateOf(const BattlePassRewardPtr& reward) {
    return reward->GetCurrentRewardState(Book());
  }
  SceneObject& OpenBook() {
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
      Inventory().SetCutsceneAsWatched(*Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
    World::Current().LoadScene("Hub");
    Run(2);
    Ui().CloseAllPopups();  // somebody has an offer
    Run(1);
    Ui().ShowSceneView(LuiViewType::MissionsBoard);
    Run(1);
    EXPECT_EQ(Screen(), "MissionsBoard");
    Tap("seasonBook");
    Run(1);
    return Ui().GetSceneView(LuiViewType::MissionsBoard).Owner();
  }
};

TEST_F(BattlePassTest, EachHundredStampsOpenAPage) {
  for (auto [stamps, level, progress] : {std::tuple{250, 2, 50}, {1000, 10, 0}, {1500, 10, 100}}) {
    Stamp(stamps - Has("Stamps"));
    EXPECT_EQ(Book().CurrentLevel(), level);
    EXPECT_EQ(Book().CurrentLevelProgression(), progress);
  }
}

TEST_F(BattlePassTest, ASeasonEndsOnceAndTakesAllWithIt) {
  Stamp(250);
  Give("HasSeasonBook");
  const auto& page = Book().Levels[1];
  EXPECT_EQ(StateOf(page.PremiumRewards[0]), RewardState::Claimable);
  Book().ClaimLevelReward(page.FreeRewards[0]);
  Book().ClaimLevelReward(page.FreeRewards[0]);
  EXPECT_EQ(Has("Soap"), 2);
  Restart();
  EXPECT_EQ(StateOf(Book().Levels[1].FreeRewards[0]), RewardState::Claimed);
  EXPECT_EQ(StateOf(Book().Levels[2].FreeRewards[0]), RewardState::Locked);
  EXPECT_EQ(Book().Levels[9].PremiumRewards.back()->Config.RewardItem()->Id(),
            "Gloves_Converger_Epic_PhysicalDamage");

  now = {2024, 2, 28, 3, 59};
  Stamp(10);
  EXPECT_EQ(Has("Stamps"), 260);
  now = {2024, 2, 28, 4};
  EXPECT_EQ(Book().CurrentLevel(), 0);
  EXPECT_FALSE(Book().HasLevelRewardsToClaim());
  Stamp(10);
  EXPECT_EQ(Book().SavedSeason(), 2);
  EXPECT_EQ(Book().Levels[9].PremiumRewards.back()->Config.RewardItem()->Id(),
            "Lantern_Conjurer_Epic_MagicDamage");
  Stamp(240);
  EXPECT_EQ(Has("Stamps"), 250) << "of this season only, from the first one on";
  EXPECT_EQ(StateOf(Book().Levels[1].FreeRewards[0]), RewardState::Claimable);
  EXPECT_EQ(StateOf(Book().Levels[1].PremiumRewards[0]), RewardState::Locked);
  Give("HasSeasonBook");
  EXPECT_EQ(StateOf(Book().Levels[1].PremiumRewards[0]), RewardState::Claimable) << "bought once more";
}

TEST_F(BattlePassTest, AClockThatIsSetBackEmptiesNoBook) {
  Stamp(250);
  Book().ClaimLevelReward(Book().Levels[0].FreeRewards[0]);
  auto today = now;
  for (auto date : {DateTime(2024, 1, 20), DateTime(1970, 1, 1), today}) {
    now = date;
    Stamp(10);
    if (date != today) Managers::CashShop->GrantPaid(Book().Config->PremiumCashShopProduct);
    Restart();
  }
  EXPECT_EQ(Has("Stamps"), 280);
  EXPECT_EQ(StateOf(Book().Levels[0].FreeRewards[0]), RewardState::Claimed);
  EXPECT_EQ(StateOf(Book().Levels[1].PremiumRewards[0]), RewardState::Claimable);
}

// Until there is a day's work in it.
TEST_F(BattlePassTest, ASeasonThatTheClockOnlyShowedEmptiesNoBook) {
  Stamp(250);
  Book().ClaimLevelReward(Book().Levels[0].FreeRewards[0]);
  auto today = now;
  for (int ahead : {28, 400}) {
    now = today.AddDays(ahead);
    Restart();
    Book().CheckIfNewSeason();
    EXPECT_EQ(Book().CurrentTotalXp(), 0);
    now = today;
    Restart();
    EXPECT_EQ(Book().CurrentTotalXp(), 250);
    EXPECT_EQ(StateOf(Book().Levels[0].FreeRewards[0]), RewardState::Claimed);
    EXPECT_EQ(StateOf(Book().Levels[1].FreeRewards[0]), RewardState::Claimable);
  }
  Stamp(-250);  // whoever has claimed something doesn't get it again, whatever is left
  now = today.AddDays(-7);
  Restart();
  now = today;
  Restart();
  Stamp(100);
  EXPECT_EQ(StateOf(Book().Levels[0].FreeRewards[0]), RewardState::Claimed);
}

TEST_F(BattlePassTest, WhatWasDoneInASeasonAheadTakesNothingFromTheRunningOne) {
  Stamp(250);
  Book().ClaimLevelReward(Book().Levels[0].FreeRewards[0]);
  auto today = now;
  now = today.AddDays(28);
  Stamp(140);
  EXPECT_EQ(Book().CurrentTotalXp(), 140);
  now = today;
  Restart();
  now = today.AddDays(1);  // from which on the clock is believed
  Restart();
  Book().CheckIfNewSeason();
  EXPECT_EQ(Book().CurrentTotalXp(), 390);
  EXPECT_EQ(StateOf(Book().Levels[0].FreeRewards[0]), RewardState::Claimed);
  EXPECT_EQ(StateOf(Book().Levels[2].FreeRewards[0]), RewardState::Claimable);
  now = today.AddDays(28);
  Stamp(20);
  EXPECT_EQ(Book().CurrentTotalXp(), 20);
}

TEST_F(BattlePassTest, SeasonsGoOnAfterOneThatWasFarAhead) {
  now = now.AddDays(400);
  Stamp(140);
  Book().ClaimLevelReward(Book().Levels[0].FreeRewards[0]);
  now = now.AddDays(-400);
  Stamp(5);
  now = now.AddDays(1);
  Stamp(5);
  EXPECT_EQ(Book().CurrentTotalXp(), 150);
  EXPECT_EQ(StateOf(Book().Levels[0].FreeRewards[0]), RewardState::Claimed);
  now = now.AddDays(28);
  EXPECT_EQ(Book().CurrentTotalXp(), 0);
}

TEST_F(BattlePassTest, AllTimeBeforeTheFirstDayIsTheFirstSeason) {
  now = {2024, 1, 1, 4};
  EXPECT_EQ(Book().Season(), 0);
  EXPECT_EQ(Book().Config->TimeLeftForCurrentSeason().TotalDays(), 30);
  now = {2024, 1, 30, 4};
  EXPECT_EQ(Book().Config->TimeLeftForCurrentSeason().TotalDays(), 1);
}

TEST_F(BattlePassTest, ItsPagesAreEmptiedByHandAndAllAtOnce) {
  Stamp(450);
  auto& view = OpenBook();
  auto pages = view.FindAll<BattlePassLevelUiHandler>();
  ASSERT_EQ(pages.size(), 10u);
  auto iconsOf = [&](int page) { return pages[page]->Owner().FindAll<DescribableItemIcon>(); };

  int marrow = Has("Marrow");
  Tap(iconsOf(0)[0]->Owner());
  EXPECT_EQ(Has("Marrow"), marrow + 150);
  Run(1);
  Ui().CloseAllPopups();
  Run(1);
  Tap(iconsOf(0)[1]->Owner());
  EXPECT_EQ(Has("Marrow"), marrow + 150) << "the other half has to be bought";
  Run(0.5);
  EXPECT_TRUE(Ui().IsPopupOpen()) << "what it is can be read";
  Ui().CloseAllPopups();
  Run(1);

  Tap("claimAll");
  EXPECT_FALSE(Book().HasLevelRewardsToClaim());
  EXPECT_EQ(Has("Whistles"), 1);
  Run(1);
  Ui().CloseAllPopups();
  Run(1);
  EXPECT_EQ(Ui().ButtonOf("claimSeasonBook"), nullptr) << "nothing is left to claim";
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(BattlePassTest, WhoHasLittleTimeForManyPagesIsAskedFirst) {
  auto& view = OpenBook();
  auto& book = *view.FindInChildren<BattlePassUiHandler>();
  auto isAsked = [&] {
    book.OnPurchasePremium();
    Run(1);
    return Screen() == "SeasonBookLateOfferPopup";
  };
  for (auto [stamps, day, asks] : {std::tuple{400, 27, true}, {500, 27, false}, {400, 25, false}}) {
    SCOPED_TRACE(day);
    now = DateTime(2024, 2, day, 12);
    Stamp(stamps - Has("Stamps"));
    EXPECT_EQ(isAsked(), asks);
    Ui().CloseAllPopups();
    Run(1);
  }
}

}  // namespace
}  // namespace game
