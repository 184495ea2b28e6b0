// What a run has brought is counted once, whatever is pressed how often.
#include "game/app/saves/save_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_biome_config.h"
#include "game/run_screens/run_end_ui_handler.h"
#include "tests/game/app/test_ads.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using engine::Assets;

class RunEndTest : public RoomTest {
 protected:
  void Begin(int level, const char* chapter = "Chapter1Run") {
    auto& assets = Assets::Current();
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("OneArea"),
                                   assets.Load<RunSpecificConfig>(chapter),
                                   assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
    ASSERT_TRUE(Managers::Run->StartRun(
        components, {.DifficultyAscensionLevel = level, .Seed = 7, .SkipEnterPortalCutscene = true}));
    Made().VictoryLoots.clear();
    Run(5);
    Loot().SetItemAmount("Soap", 7, false);
  }
  void EndRun(bool isVictory) {
    isVictory ? Managers::Run->RunEndWin() : Managers::Run->RunEndDefeat(false);
    Run(5);
    ASSERT_EQ(Screen(), "RunEnd");
  }
  static InventoryController& Loot() { return *Managers::Player->InRunInventory; }
  static engine::SceneObject& View() { return Ui().GetSceneView(LuiViewType::RunEnd).Owner(); }
  static std::string Title() { return View().ChildAt("safe/title/reached")->Get<engine::Label>().Text; }
  void ExpectHome() {
    Run(8);
    EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::None);
    EXPECT_EQ(engine::World::Current().CurrentScene(), "Hub");
    EXPECT_EQ(Managers::Progression->ProgressionState->AttemptedRunsCount, 1);
    EXPECT_EQ(errors, std::vector<std::string>());
  }
};

TEST_F(RunEndTest, LootGrowsByItsBonusesAndDoublesOnce) {
  TestAds ads;
  Begin(0);
  Managers::Player->ActiveLootBonuses = {{nullptr, 0.1f}, {nullptr, 0.15f}};
  Made().VictoryLoots = {{Assets::Current().Load<AInventoryItemConfig>("ChalkItem"), 2},
                         {Assets::Current().Load<AInventoryItemConfig>("ChalkItem"), 1}};
  EndRun(true);
  EXPECT_EQ(Loot().AmountOf("Chalk"), 3);
  auto& screen = View().Get<RunEndUiHandler>();
  screen.OnExitVictoryRewards();
  screen.OnExitVictoryRewards();
  Run(2);
  EXPECT_EQ(Loot().AmountOf("Soap"), 9);  // a quarter of 7 is nearly 2
  EXPECT_EQ(Loot().AmountOf("Chalk"), 4);

  Tap("double");
  Tap("next");
  ads.End();  // without reward: one can still choose
  Tap("double");
  Tap("double");
  Tap("next");
  EXPECT_EQ(ads.Shown, 2);
  ads.Reward();
  Run(0.5);
  EXPECT_EQ(Loot().AmountOf("Soap"), 18);
  Tap(*View().ChildAt("safe/loot/items/view/grid")->Children().front());
  Run(8);
  EXPECT_EQ(Screen(), "ItemDescriptionPopup") << "he reads what he got";
  Press(Escape());
  ExpectHome();
  EXPECT_EQ(Has("Soap"), 18);
  EXPECT_EQ(Has("Chalk"), 8);
}

TEST_F(RunEndTest, WhatAnAdHasDoubledIsHomeBeforeItIsSeen) {
  TestAds ads;
  Begin(1, "Chapter2Run");
  EndRun(true);
  Run(2);
  Tap("double");
  ads.Reward();
  EXPECT_EQ(Has("Soap"), 14);
  EXPECT_EQ(Managers::SaveManager->GetOngoingRunData(), nullptr);
  Run(5);
  EXPECT_TRUE(View().ChildAt("safe/unlocked")->IsActive()) << "a deeper depth is still told";
  ExpectHome();
  EXPECT_EQ(Has("Soap"), 14);
}

TEST_F(RunEndTest, WhoeverFallsReadsHowFarItWas) {
  Begin(0);
  Made().TotalFightRoomsCleared = 3;
  Made().VictoryLoots = {{Assets::Current().Load<AInventoryItemConfig>("ChalkItem"), 2}};
  EndRun(false);
  Run(2);
  EXPECT_EQ(Title(), Made().CurrentBiomeConfig()->BiomeName() + " - Room 4");
  auto& screen = View().Get<RunEndUiHandler>();
  screen.ExitLoots();
  screen.ExitLoots();
  ExpectHome();
  EXPECT_EQ(Has("Soap"), 7);
  EXPECT_EQ(Has("Chalk"), 0);
}

TEST_F(RunEndTest, ADeeperDepthOpensOnce) {
  Begin(1, "Chapter2Run");
  EndRun(true);
  Run(2);
  Tap("next");
  Run(1);
  EXPECT_TRUE(View().ChildAt("safe/unlocked")->IsActive());
  EXPECT_TRUE(View().ChildAt("safe/unlocked/mechanics/twins")->IsActive()) << "what chapter 2 opens";
  EXPECT_FALSE(View().ChildAt("safe/unlocked/mechanics/errands")->IsActive());
  ExpectHome();
  EXPECT_EQ(Managers::Progression->MaxAscensionBeaten(), 1);
}

}  // namespace
}  // namespace game
