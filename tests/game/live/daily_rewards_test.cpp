// A gift a day, in the game itself.
#include "engine/clock.h"
#include "game/live/daily_rewards_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class DailyRewardsTest : public ScreensTest {
 protected:
  DailyRewardsTest() {
    now = DateTime(2024, 5, 6, 12);
    Managers::Progression->DailyRewards = MakeShared<DailyRewardsController>(nullptr);
  }

  static DailyRewardsController& Daily() { return *Managers::Progression->DailyRewards; }
  void Claim() {
    Daily().DisplayPopupIfRewardAvailable();
    Run(2.5);
    EXPECT_EQ(Screen(), "GiftsPopup");
    Tap("buttons/claim");
    Run(1);
    Press(Escape());
    Run(0.5);
    EXPECT_EQ(Screen(), "Hud");
  }
};

TEST_F(DailyRewardsTest, EachDayBringsTheNextOneAndTheSeventhAFriend) {
  for (int day = 1; day <= 7; ++day) {
    SCOPED_TRACE(day);
    EXPECT_EQ(Has("HasOtto"), 0);
    Claim();
    EXPECT_FALSE(Daily().HasRewardToClaim());
    Daily().ClaimCurrentDayReward();  // once a day
    EXPECT_EQ(Daily().CurrentProgress(), day % 7);
    Restart();
    now = now + Duration::OfHours(day % 3 ? 24 : 72);  // a missed day costs nothing
  }
  EXPECT_EQ(Has("HasOtto"), 1);
  EXPECT_TRUE(Daily().HasObtainedOneTimeRewards());

  int marrow = Has("Marrow");
  Daily().ClaimCurrentDayReward();
  EXPECT_EQ(Has("Marrow"), marrow + 100);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(DailyRewardsTest, WhoeverHasTheLastOneGetsAnotherAndAnyProgressLeadsSomewhere) {
  for (auto [progress, isCycling, item] : {std::tuple{6, false, "Crystals"},
                                           {6 + 7, false, "Crystals"},
                                           {-3, true, "Marrow"},
                                           {7, true, "Marrow"}}) {
    SCOPED_TRACE(progress);
    Give("HasOtto");
    SerializableFullSaveState save;
    Managers::Progression->StoreIn(save);
    save.DailyRewards = {.CurrentProgress = progress, .HasObtainedOneTimeRewards = isCycling};
    Managers::Progression->Initialize(save);
    int before = Has(item);
    Daily().ClaimCurrentDayReward();
    EXPECT_EQ(Has(item), before + (isCycling ? 100 : 600));
  }
}

TEST_F(DailyRewardsTest, ClosedUnclaimedItLetsTheNextPopupCome) {
  bool isNextOpen = false;
  Daily().DisplayPopupIfRewardAvailable();
  Ui().AddPopupOpenerToQueue([&] { isNextOpen = true; });
  Run(2.5);
  Press(Escape());
  Run(2.5);
  EXPECT_TRUE(isNextOpen);
  EXPECT_TRUE(Daily().HasRewardToClaim());
}

TEST_F(DailyRewardsTest, WhatWasClaimedIsSeenBeforeTheNextPopupComes) {
  bool isNextOpen = false;
  Daily().DisplayPopupIfRewardAvailable();
  Ui().AddPopupOpenerToQueue([&] { isNextOpen = true; });
  Run(2.5);
  Tap("buttons/claim");
  Run(2.5);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
  EXPECT_FALSE(isNextOpen);
  Press(Escape());
  Run(1.5);
  EXPECT_TRUE(isNextOpen);
}

}  // namespace
}  // namespace game
