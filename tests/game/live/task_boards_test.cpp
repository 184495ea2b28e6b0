// The boards as the player reads them: how far the marks reach, what can be claimed, and that a new day
// begins with an empty one.
#include "engine/clock.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/live/missions/mission_widgets.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/missions/periodic_missions_tab_ui_handler.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class TaskBoardsTest : public ScreensTest {
 protected:
  TaskBoardsTest() {
    now = DateTime(2024, 5, 6, 12);  // a Monday
    Managers::Progression->Initialize({});
    Give("BeatChapter2");
  }
  static PeriodicMissionsController& Daily() {
    return *Managers::Progression->PeriodicMissionsGlobal->PeriodicMissions.At(PeriodType::Daily);
  }
  SceneObject& Open(const std::string& fields = "") {
    auto& board = Show(R"({"template": "TaskBoard", "with": [{"type": "PeriodicMissionsTabUiHandler")" +
                       fields + "}]}");
    board.SetActive(true);  // it is a page
    Run(0.1);
    return board;
  }
  static float Filled(SceneObject& board) { return board.ChildAt("way/bar/fill")->Find<Image>()->FillAmount; }
  static std::vector<MissionUiHandler*> Rows(SceneObject& board) { return board.FindAll<MissionUiHandler>(); }
  static bool OffersToClaim(SceneObject& board) { return board.ChildAt("claimAll")->IsActive(); }
  void ClosePopups() {
    Run(1);
    Ui().CloseAllPopups();
    Run(1);
  }
};

TEST_F(TaskBoardsTest, TheMarksOfATaskReachToTheNextStep) {
  Daily().XpMissions[3]->DevCheatValidateMission();
  Daily().XpMissions[4]->DevCheatValidateMission();
  auto& board = Open();
  auto steps = board.FindAll<MissionRewardStepUiHandler>();
  ASSERT_EQ(steps.size(), 3u);
  auto& bar = *LayoutRect::Of(*board.ChildAt("way/bar/steps"));
  EXPECT_FLOAT_EQ(LayoutRect::Of(steps[2]->Owner())->AreaIn(bar).Center().x, bar.Area().max.x);
  EXPECT_EQ(Filled(board), 0);
  EXPECT_TRUE(OffersToClaim(board));
  EXPECT_EQ(board.ChildAt("time/amount")->Find<Label>()->Text, "16h");

  Tap(Rows(board)[0]->ClaimButton()->Owner());  // what can be claimed comes first
  EXPECT_FLOAT_EQ(Filled(board), 0.2f);
  Run(0.5);
  Tap(*board.ChildAt("claimAll"));
  EXPECT_FLOAT_EQ(Filled(board), 0.4f);
  EXPECT_FALSE(OffersToClaim(board));
  Run(0.5);
  for (int time = 0; time < 2; ++time) {
    Tap(steps[0]->Owner());
    ClosePopups();
  }
  EXPECT_EQ(Has("Marrow"), 60);
  EXPECT_EQ(errors, std::vector<std::string>());
}

// The rows below are closer to each of them than its neighbours are.
TEST_F(TaskBoardsTest, KeysGoFromStepToStep) {
  for (auto& task : Daily().XpMissions) task->DevCheatValidateMission();
  auto steps = Open().FindAll<MissionRewardStepUiHandler>();
  for (auto [from, way, to] :
       {std::tuple(2, MoveDirection::Left, 1), {1, MoveDirection::Left, 0}, {0, MoveDirection::Right, 1}})
    EXPECT_EQ(steps[from]->Get<Button>().Neighbour(way), &steps[to]->Get<Button>());
  EXPECT_NE(steps[1]->Get<Button>().Neighbour(MoveDirection::Down), nullptr);
}

// Marks of yesterday would bring today's rewards for half the work.
TEST_F(TaskBoardsTest, WhatWasLeftUnclaimedOvernightIsGoneAlsoFromAnOpenBoard) {
  for (bool claimsAll : {false, true}) {
    SCOPED_TRACE(claimsAll);
    for (auto& task : Daily().XpMissions) task->DevCheatValidateMission();
    auto& board = Open();
    now = DateTime(now.Date().AddDays(1)) + Duration::OfHours(4);
    Tap(claimsAll ? *board.ChildAt("claimAll") : Rows(board)[0]->ClaimButton()->Owner());
    EXPECT_EQ(Has("Marks"), 0);
    EXPECT_EQ(Daily().RewardMissions.front()->CurrentProgress(), 0);
    EXPECT_FALSE(OffersToClaim(board));
    EXPECT_FALSE(Rows(board)[0]->ClaimButton()->Owner().IsActiveSelf()) << "the new tasks are shown";
    Destroy(board);
    Run(0.1);
  }
}

TEST_F(TaskBoardsTest, ABoardCanBeThereToBeReadOnly) {
  Daily().XpMissions[0]->DevCheatValidateMission();
  auto& board = Open(R"(, "canClaimMissions": false)");
  EXPECT_FALSE(Rows(board)[0]->ClaimButton()->Owner().IsActiveSelf());
  EXPECT_TRUE(OffersToClaim(board));
}

}  // namespace
}  // namespace game
