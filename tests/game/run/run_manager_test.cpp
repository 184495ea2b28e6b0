// How runs begin and end: nothing is paid twice, and nothing is lost.
#include "game/app/saves/save_manager.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "tests/game/app/test_analytics.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using engine::Assets;

class RunManagerTest : public RoomTest {
 protected:
  static game::ProgressionState& Progress() { return *Managers::Progression->ProgressionState; }
  static RunComponentsConfig Components(const char* specifics, const char* places = "CellarsOnly") {
    auto& assets = Assets::Current();
    return {assets.Load<RunBlueprintConfig>("OneArea"), assets.Load<RunSpecificConfig>(specifics),
            assets.Load<ARunBiomesPoolConfig>(places)};
  }
};

TEST_F(RunManagerTest, AResultIsBookedOnceAndIsOnTheDiskBeforeTheRunIsGone) {
  Enter("FightForCoins");
  auto& run = *Managers::Run;
  Managers::Player->InRunInventory->SetItemAmount("Soap", 3, false);
  run.AbandonRun();
  run.AbandonRun();
  run.RunEndDefeat(false);
  run.RunEndWin();  // too late
  run.ValidateRunResult(false);
  run.ValidateRunResult(false);
  EXPECT_EQ(Has("Soap"), 3);
  EXPECT_EQ(Progress().AttemptedRunsCount, 1);
  EXPECT_EQ(Progress().FinishedRunsCount, 0);
  EXPECT_EQ(Managers::SaveManager->GetOngoingRunData(), nullptr);
  Run(8);
  EXPECT_EQ(Has("Soap"), 3);
  EXPECT_EQ(Progress().AttemptedRunsCount, 1);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(RunManagerTest, ARunCanBeGivenUpInAMenu) {
  Enter("FightForCoins");
  Ui().ShowSceneView(LuiViewType::Settings);
  Run(0.5);
  ASSERT_TRUE(TimeStands());
  Managers::Run->AbandonRun();
  Run(5);
  EXPECT_NE(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
}

TEST_F(RunManagerTest, ARunThatCannotBeMadeChangesNothing) {
  Enter("FightForCoins");
  auto before = Managers::Run->RunSetup;
  Assets::Current().AddJson("nowhere.json", R"({"Nowhere": {"type": "PresetRunBiomesPoolConfig"}})");
  EXPECT_FALSE(Managers::Run->StartRun(Components("Chapter1Run", "Nowhere"), {}));
  EXPECT_EQ(Managers::Run->RunSetup, before);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
  EXPECT_NE(Managers::SaveManager->GetOngoingRunData(), nullptr);
  EXPECT_TRUE(Ui().IsPopupOpen()) << "the player is told";
}

TEST_F(RunManagerTest, NobodyIsInARunWhoseNextSceneIsBroken) {
  Enter("FightForCoins");
  Managers::SceneLoad->LoadSceneAsync("Nowhere", true);
  Run(6);
  EXPECT_EQ(engine::World::Current().CurrentScene(), "Hub");
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::None);
  EXPECT_NE(Managers::SaveManager->GetOngoingRunData(), nullptr) << "it can be resumed as it was saved";
  EXPECT_EQ(Progress().AttemptedRunsCount, 0);
}

TEST_F(RunManagerTest, WhoeverIsTakenOutOfARunLeavesItsFightBehind) {
  for (bool leavesFirst : {true, false}) {  // or the title finds that he was in one
    Enter("FightForCoins");
    CurrentPlayer()->UseCharacterSkill({1, 0});
    Run(0.05);
    ASSERT_TRUE(CurrentPlayerFighter()->CurrentlyUsedSkill);
    if (leavesFirst) Managers::Run->LeaveRunCleanup();
    Managers::SceneLoad->LoadSceneAsync("StartScreen", true);
    Run(3);
    EXPECT_EQ(engine::World::Current().CurrentScene(), "StartScreen");
    EXPECT_EQ(errors, std::vector<std::string>()) << leavesFirst;
  }
}

TEST_F(RunManagerTest, WhatHasEndedIsBookedBeforeTheNextRunBegins) {
  Enter("FightForCoins");
  Managers::Player->InRunInventory->SetItemAmount("Soap", 3, false);
  Managers::Run->EnemyStatuses.emplace_back();
  Managers::Run->RunEndWin();  // booked at once: this run has no screen at its end
  EXPECT_EQ(Has("Soap"), 3);

  ASSERT_TRUE(Managers::Run->StartRun(Components("Chapter1Run"), {.SkipEnterPortalCutscene = true}));
  Run(3);
  Managers::Player->InRunInventory->SetItemAmount("Soap", 2, false);
  Managers::Run->RunEndWin();  // and would be looked at now
  ASSERT_TRUE(Managers::Run->StartRun(Components("Chapter1Run"), {.SkipEnterPortalCutscene = true}));
  EXPECT_EQ(Has("Soap"), 5);
  EXPECT_EQ(Progress().FinishedRunsCount, 2);
  EXPECT_FALSE(Managers::Run->IsLeavingRun) << "or no boss would begin";
  EXPECT_EQ(Managers::Player->InRunInventory->AmountOf("Soap"), 0);
}

TEST_F(RunManagerTest, OnlyStoriesTellHowDeepOneMayGo) {
  struct Case {
    const char* specifics;
    int level, cleared;
    bool isVictory;
    int bestLevel, bestRoom;  // afterwards
  };
  for (const auto& [specifics, level, cleared, isVictory, bestLevel, bestRoom] :
       {Case{"Chapter1Run", 2, 4, false, -1, 5}, Case{"Chapter1Run", 2, 1, false, -1, 5},
        Case{"WrongTurnRun", 2, 8, true, -1, 9}, Case{"Chapter1Run", 2, 8, true, 2, 0},
        Case{"Chapter1Run", 1, 8, false, 2, 0}, Case{"Chapter1Run", 3, 2, false, 2, 3}}) {
    ASSERT_TRUE(Managers::Run->StartRun(
        Components(specifics), {.DifficultyAscensionLevel = level, .SkipEnterPortalCutscene = true}));
    Made().TotalFightRoomsCleared = cleared;
    isVictory ? Managers::Run->RunEndWin() : Managers::Run->RunEndDefeat(false);
    Managers::Run->ValidateRunResult(false);
    const auto& best = Managers::Progression->GetCurrentCharacterExplorationProgression();
    EXPECT_EQ(best.MaxAscensionBeaten, bestLevel) << specifics << " " << level << " " << cleared;
    EXPECT_EQ(best.MaxRoomReached, bestRoom) << specifics << " " << level << " " << cleared;
  }
}

TEST_F(RunManagerTest, WhoHasWonTheIntroductionHasLearntToPlay) {
  for (auto [specifics, teaches] : {std::pair{"IntroductionRun", true}, {"Chapter1Run", false}}) {
    TestAnalytics analytics;
    ASSERT_TRUE(Managers::Run->StartRun(Components(specifics), {.SkipEnterPortalCutscene = true}));
    Managers::Run->RunEndWin();
    EXPECT_EQ(analytics.heard.find("learnt") != std::string::npos, teaches) << specifics;
  }
}

TEST_F(RunManagerTest, ARoomTakesTimeOnlyWhileThePlayerIsInIt) {
  Enter("FightForCoins");
  auto& run = *Managers::Run;
  float before = run.RunTime();
  double start = engine::GameClock.now;
  Run(2);
  auto passed = static_cast<float>(engine::GameClock.now - start);  // a blow may have frozen some of it
  EXPECT_NEAR(run.RunTime(), before + passed, 0.05);
  TestAnalytics analytics;
  run.OnRoomFinished();
  float atDoor = run.RunTime();
  EXPECT_NEAR(atDoor, before + passed, 0.05);
  Run(0.3);
  EXPECT_EQ(run.RunTime(), atDoor) << "the next room hasn't begun";
  EXPECT_EQ(analytics.heard, "won:CoinsDoor ");
  EXPECT_EQ(Made().TotalFightRoomsCleared, 1);
}

TEST_F(RunManagerTest, SourcesOfDamageAreSummedByTheirNames) {
  RunStats stats;
  using enum RunStatsDamageOriginType;
  stats.RoomDamageByPlayer[{"Bolt", Skill}] = 30;
  stats.RoomDamageByPlayer[{"Burn", Status}] = 50;
  stats.RoomDamageByPlayer[{"Bolt", BiElem}] = 20;
  stats.RoomDamageByPlayer[{"Ember", Affix}] = 60;
  using Sources = std::vector<std::pair<std::string, int64_t>>;
  EXPECT_EQ(stats.DamageSourceNameOrderedByDamageDesc(),
            (Sources{{"Ember", 60}, {"Bolt", 50}, {"Burn", 50}}));
  constexpr int Boundless = std::numeric_limits<int>::max();
  stats.RoomDamageByPlayer[{"Bolt", Skill}] = stats.RoomDamageByPlayer[{"Bolt", BiElem}] = Boundless;
  EXPECT_EQ(stats.DamageSourceNameOrderedByDamageDesc().front(),
            (Sources::value_type{"Bolt", int64_t{2} * Boundless}));
  stats.AreaDamageByEnemy["Mite"] = 4;
  stats.ResetBetweenRooms();
  EXPECT_TRUE(stats.DamageSourceNameOrderedByDamageDesc().empty());
  EXPECT_EQ(stats.AreaDamageByEnemy["Mite"], 4);
}

}  // namespace
}  // namespace game
