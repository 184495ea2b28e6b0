// Rows, lists and steps of missions.
#include "game/live/missions/mission_widgets.h"

#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class MissionWidgetsTest : public ScreensTest {
 protected:
  enum State { Going, Done, Claimed };
  static MissionPtr Make(const char* config, State state) {
    auto mission = MakeShared<MissionController>(Assets::Current().Load<MissionConfig>(config));
    if (state != Going) mission->DevCheatValidateMission();
    if (state == Claimed) mission->SetClaimed(true);
    return mission;
  }
  static std::string Shown(const SceneObject& row) {
    std::string shown;
    for (const char* part : {"way", "claim", "check", "shade"})
      if (row.ChildAt(part)->IsActive()) shown += std::string(part) + " ";
    return shown;
  }
  static MissionUiHandler::OnClaim Nothing() {
    return [](const MissionPtr&) {};
  }
};

TEST_F(MissionWidgetsTest, ARowShowsWhatCanBeDoneWithItsMission) {
  auto& row = Show(R"({"template": "MissionRow"})");
  struct Case {
    State state;
    bool isReadOnly;
    const char* shown;
  };
  for (auto [state, isReadOnly, shown] : {Case{Going, false, "way "}, Case{Done, false, "claim "},
                                          Case{Done, true, ""}, Case{Claimed, false, "check shade "}}) {
    row.Find<MissionUiHandler>()->Initialize(
        Make("WinChapter2", state), isReadOnly ? MissionUiHandler::OnClaim() : Nothing(), false, false);
    EXPECT_EQ(Shown(row), shown);
  }
  EXPECT_EQ(row.ChildAt("text")->Find<Label>()->Text, "Finish \"Wash Day\".");
}

TEST_F(MissionWidgetsTest, AnOrderedListBeginsWithWhatCanBeClaimed) {
  auto& list = Show(R"({"components": [{"type": "LayoutRect"}, {"type": "ColumnLayout"},
    {"type": "MissionsContainerUiHandler", "parent": ".", "missionUiHandlerReference": "MissionRow"}]})");
  auto& missions = *list.Find<MissionsContainerUiHandler>();
  missions.Initialize({Make("WinChapter1", Claimed), Make("WinChapter2", Going), Make("WinChapter3", Done),
                       Make("WinChapter4", Done)},
                      Nothing(), true);
  std::string order;
  for (auto* row : list.FindAll<MissionUiHandler>())
    order += row->Owner().ChildAt("text")->Find<Label>()->Text;
  EXPECT_EQ(order,
            "Finish \"The Attic Is Downstairs\".Finish \"Ninety-Nine\".Finish \"Wash Day\".Finish \"Somebody "
            "Left the Gate Open\".");
  missions.Refresh();
  EXPECT_EQ(Selected(), "claim");
}

TEST_F(MissionWidgetsTest, AStepPaysOrShowsWhatItWillPay) {
  auto& step = Show(R"({"template": "MissionRewardStep"})");
  int claims = 0;
  auto& handler = *step.Find<MissionRewardStepUiHandler>();
  auto rewards = [&] { return step.ChildAt("rewards")->IsActive(); };
  handler.Initialize(Make("WinChapter1", Going), [&] { ++claims; });
  Tap(step);
  Run(0.2);
  EXPECT_TRUE(rewards());
  handler.OnDeselect();
  EXPECT_FALSE(rewards());
  handler.Initialize(Make("WinChapter1", Done), [&] { ++claims; });
  Tap(step);
  EXPECT_EQ(claims, 1);
  EXPECT_FALSE(rewards());
}

TEST_F(MissionWidgetsTest, ARewardIsClaimedByAPressOnItOnceTheMissionIsDone) {
  auto& object = Show(R"({"template": "RunProgressionMission"})");
  auto& handler = *object.Find<RunProgressionMissionUiHandler>();
  auto mission = Make("WinChapter1", Going);
  handler.Initialize(mission, [&] { mission->SetClaimed(true); });
  auto& reward = *object.ChildAt("reward");
  Tap(reward);
  EXPECT_TRUE(Ui().IsPopupOpen()) << "it is described";
  Run(0.8);
  Tap("okay");
  Run(0.6);
  handler.CheatValidate();
  Tap(reward);
  EXPECT_TRUE(mission->AreRewardsClaimed());
  EXPECT_TRUE(reward.ChildAt("check")->IsActive());
}

}  // namespace
}  // namespace game
