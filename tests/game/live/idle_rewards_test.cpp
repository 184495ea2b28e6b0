// What comes while nobody plays, in the game itself.
#include "engine/clock.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/live/idle_rewards_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/item_generators.h"
#include "game/save/full_save.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class IdleRewardsTest : public ScreensTest {
 protected:
  IdleRewardsTest() {
    now = DateTime(2024, 5, 6, 12);
    Give("BeatChapter1");
    Begin({now.Ticks(), 0, now.Ticks(), {}});
  }

  static IdleRewardsController& Pot() { return *Managers::Progression->IdleRewards; }
  static IdleRewardsRewardTypeController& Marrow() { return **Pot().RewardTypes.Find("Marrow"); }
  static IdleRewardsUpgradeController& Upgrades() {
    return Managers::Progression->GlobalUpgrades->IdleRewards;
  }
  static void Begin(const SerializableIdleRewardsState& saved) {
    Managers::Progression->IdleRewards = MakeShared<IdleRewardsController>(&saved);
  }
  void Pass(double hours) { now = now + Duration::OfHours(hours); }
  void ClosePopups() {
    Run(1);
    Ui().CloseAllPopups();
    Run(1);
  }
};

TEST_F(IdleRewardsTest, AUnitThatHasBegunIsPaidOnceAndNoneIsLost) {
  Upgrades().GlobalGenerationSpeedIncreaseInPercents = 17;
  auto& marrow = Marrow();
  const Duration cap = Duration::OfHours(8);
  const double rate = marrow.GetAmountPerHour();
  ASSERT_NEAR(rate, 7.02, 1e-5);
  DateTime start = now;
  int64_t paid = 0;
  for (int i = 1; i <= 5000; ++i) {
    // Often at the very moment at which a unit is whole.
    now = i % 3 ? now + Duration::OfMinutes(i * 37 % 400) : start + Duration::OfHours((paid + 5) / rate);
    paid += marrow.GetRewardsAmountSinceLastClaim(now, cap);
    marrow.UpdateLastClaimTime(now);
    ASSERT_EQ(marrow.GetRewardsAmountSinceLastClaim(now, cap), 0) << i;
  }
  EXPECT_NEAR(static_cast<double>(paid), (now - start).TotalHours() * rate, 1);
}

TEST_F(IdleRewardsTest, WhatIsBeyondTheCapIsLostAndUpgradesRaiseIt) {
  Pass(20);
  EXPECT_TRUE(Pot().IdleRewardsFullyCharged());
  Pot().ClaimPendingRewards();
  EXPECT_EQ(Has("Marrow"), 48);
  EXPECT_EQ(Has("Chalk"), 1) << "of four";
  EXPECT_LT((now - Marrow().LastClaimTime).TotalMinutes(), 10);
  EXPECT_LT((now - (*Pot().RewardTypes.Find("Chalk"))->LastClaimTime).TotalMinutes(), 1)
      << "four are just whole";

  Upgrades().MaxCapTimeIncreaseInPercents = 25;
  Upgrades().RewardBoostTimeIncreaseInPercents = 1;
  Upgrades().SpecificRewardGenerationSpeedIncreaseInPercents["Marrow"] = 50;
  EXPECT_EQ(Pot().MaxGenerationTime(), 600);
  EXPECT_EQ(Pot().RewardsBoostTime(), 243) << "rounded up";
  EXPECT_EQ(Pot().GetShardsGenerationPerHour(), 9);
  Pass(20);
  EXPECT_EQ(Pot().GetPendingRewards().front().second, 90);
  EXPECT_EQ(dynamic_cast<const InventoryItemIdleRewardsGeneratorConfig&>(
                *Assets::Current().Load<AInventoryItemConfig>("FullPotItem"))
                .GetGeneratedItem(),
            std::pair(std::string("Marrow"), 72));
}

TEST_F(IdleRewardsTest, AClockThatWasSetBackPaysNothingTwice) {
  Pass(4);
  Pot().ClaimPendingRewards();
  for (double hours : {-10, 3, 7}) {
    Pass(hours);
    EXPECT_TRUE(Pot().GetPendingRewards().empty());
    EXPECT_GE(Pot().CurrentGenerationTime(), Duration());
    Pot().ClaimPendingRewards();
  }
  EXPECT_EQ(Has("Marrow"), 24);
}

TEST_F(IdleRewardsTest, ItBeginsWhenItIsUnlocked) {
  Inventory().StackableItems.Remove("BeatChapter1");
  Begin({});
  Pass(5);
  Give("BeatChapter1");
  EXPECT_TRUE(Pot().GetPendingRewards().empty());
  Pass(1);
  Give("Coins");
  EXPECT_EQ(Pot().GetPendingRewards().front().second, 6) << "only the first time";
}

TEST_F(IdleRewardsTest, BoostsCostMoreFromOneToTheNextUntilTheNextDay) {
  int boosted = 0;
  auto boost = [&] { Pot().UseRewardBoost([&] { ++boosted; }); };
  boost();
  EXPECT_EQ(boosted, 0) << "no advertisement, no crystals";
  Inventory().UpdateItemAmount("Crystals", 1000 - Has("Crystals"), false);
  boost();
  EXPECT_EQ(Pot().GetRemainingBoostsAmount(), 2);
  boost();
  boost();
  boost();
  EXPECT_EQ(boosted, 3);
  EXPECT_EQ(Has("Crystals"), 1000 - 30 - 30 - 60) << "an advertisement that can't be shown is passed over";
  EXPECT_EQ(Has("Marrow"), 3 * 24);

  SerializableFullSaveState save;
  Managers::Progression->StoreIn(save);
  now = {2024, 5, 7, 3, 59};
  Managers::Progression->Initialize(save);
  EXPECT_EQ(Pot().GetRemainingBoostsAmount(), 0);
  EXPECT_EQ(Pot().GetNextBoostCost(), nullptr);
  now = {2024, 5, 7, 4, 1};
  EXPECT_EQ(Pot().GetRemainingBoostsAmount(), 3);
}

TEST_F(IdleRewardsTest, ThePotIsEmptiedAtTheHearth) {
  for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
    Inventory().SetCutsceneAsWatched(*Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
  World::Current().LoadScene("Hub");
  Run(2);
  Ui().CloseAllPopups();  // somebody has an offer
  Run(1);
  Pass(3);
  Ui().ShowSceneView(LuiViewType::IdleRewards);
  Run(1);
  ASSERT_EQ(Screen(), "IdleRewards");
  EXPECT_FALSE(TimeStands());
  auto& view = Ui().GetSceneView(LuiViewType::IdleRewards).Owner();
  auto textOf = [&](const char* path) { return view.ChildAt(path)->Find<Label>()->Text; };
  EXPECT_EQ(textOf("body/facts/time/amount"), "3h");
  int marrow = Has("Marrow");
  Tap("claim");
  EXPECT_EQ(Has("Marrow"), marrow + 18);
  ClosePopups();
  auto& claim = *Ui().ButtonOf("claimPot");
  EXPECT_FALSE(claim.Interactable());
  EXPECT_EQ(textOf("body/claim/label"), "Time left 01:00:00");
  now = now + Duration::OfSeconds(61);
  Run(1.1);
  EXPECT_EQ(textOf("body/claim/label"), "Time left 58:59");
  Pass(1);
  Run(1.1);
  EXPECT_TRUE(claim.Interactable());
  EXPECT_EQ(textOf("body/claim/label"), "Claim");

  Inventory().UpdateItemAmount("Crystals", 30 - Has("Crystals"), false);
  Run(0.1);
  Tap("boost");
  ClosePopups();
  EXPECT_EQ(Has("Crystals"), 0);
  EXPECT_EQ(textOf("body/boostsLeft"), "2/3 Available");
  Give("Crystals", 30);
  Run(1);
  Tap("boost");
  Run(1);
  EXPECT_EQ(Has("Crystals"), 30) << "he may only have gone on pressing";
  Tap("yes");
  ClosePopups();
  EXPECT_EQ(Has("Crystals"), 0);
  EXPECT_EQ(errors, std::vector<std::string>());
}

}  // namespace
}  // namespace game
