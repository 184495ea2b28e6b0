// The modes that are there for a time only, as one begins them: an event, the errand of the day, an
// expedition.
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/shop/cash_shop_packs_tab.h"
#include "game/floors/interactables/sequence_alteration_effects.h"
#include "game/hub/start_run/school_stabilization_ui_handler.h"
#include "game/live/missions/mission_widgets.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/save/full_save.h"
#include "game/ui/controls/focus.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class ModeScreensTest : public ScreensTest {
 protected:
  ModeScreensTest() {
    GameClock.localNow = [this] { return now; };
    for (int i = 1; i <= 4; ++i) Give("BeatChapter" + std::to_string(i));
    SerializableFullSaveState save;
    Managers::Progression->StoreIn(save);
    Managers::Progression->Initialize(save);
  }
  ~ModeScreensTest() override { GameClock.localNow = nullptr; }

  DateTime now{2026, 12, 23, 12};  // in Candle Week

  static void Set(const char* item, int amount) {
    Managers::Progression->Inventory->SetItemAmount(item, amount, false);
  }

  // Its page with the run, or all of it.
  SceneObject& Open(LuiViewType view, const char* page = "body/pages/run") {
    Ui().ShowSceneView(view);
    Run(0.5);
    return *Ui().GetSceneView(view).Owner().ChildAt(page);
  }
  // As the kitchen hangs it up.
  SceneObject& OpenEvent() {
    auto* views = Ui().GetSceneView(LuiViewType::StartRunSelectGameMode).Owner().Parent();
    auto& menu = Instantiate(*Managers::Progression->EventMode->Config->EventMenu.Load(), views);
    Ui().CurrentSceneController()->RegisterView(menu.Get<LuiView>(), LuiViewType::StartRunEventMode);
    return Open(LuiViewType::StartRunEventMode);
  }
  static bool CanStart(SceneObject& page) {
    return page.ChildAt("buttons/start")->Find<LuiButton>()->Interactable();
  }
  static void Stabilize(SceneObject& page, School school) {
    page.ChildAt("choices/school")
        ->Find<SchoolStabilizationUiHandler>()
        ->OnSchoolSelected(SelectSchoolResult(school));
  }
  static std::string RunSpecifics() {
    bool isInRun = Managers::Run->CurrentRunState() == CurrentRunState::InRun;
    return isInRun ? Managers::Run->RunSetup->SpecificConfig->Id() : "";
  }
};

TEST_F(ModeScreensTest, AnEventCostsATicketAndItsFirstSchoolAWeathervane) {
  auto& page = OpenEvent();
  EXPECT_TRUE(CanStart(page));
  EXPECT_FALSE(page.ChildAt("choices/cost")->IsActive());
  Stabilize(page, School::Ice);
  EXPECT_TRUE(page.ChildAt("choices/cost")->IsActive());
  EXPECT_FALSE(CanStart(page)) << "no weathervane";
  Give("Weathervane", 2);
  Stabilize(page, School::Ice);
  EXPECT_TRUE(CanStart(page));
  Set("CandleWeekTicket", 0);
  EXPECT_FALSE(CanStart(page)) << "no ticket";
  Set("CandleWeekTicket", 2);

  for (int press = 0; press < 2; ++press) Tap(*page.ChildAt("buttons/start"));
  EXPECT_EQ(RunSpecifics(), "CandleWeek");
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 0) << "nothing was won yet";
  EXPECT_EQ(Managers::Run->RunSetup->AreasSetups.front().MajorSchool(), School::Ice);
  EXPECT_EQ(Has("CandleWeekTicket"), 1);
  EXPECT_EQ(Has("Weathervane"), 1);
  EXPECT_EQ(errors, std::vector<std::string>());
}

// Whatever it asks for.
TEST_F(ModeScreensTest, EachStepOfAnEventHasTheSameShareOfItsBar) {
  auto& page = OpenEvent();
  auto done = [&] { return LayoutRect::Of(*page.ChildAt("way/bar/done"))->Anchor.Max.x; };
  for (auto [stubs, part] :
       {std::pair(0, 0.f), {25, 0.5f / 6}, {100, 1.5f / 6}, {675, 5.5f / 6}, {800, 1.f}}) {
    Give("Stubs", stubs - Has("Stubs"));
    EXPECT_NEAR(done(), part, 1e-4) << stubs;
  }
  int soap = Has("Soap");
  Tap(*page.ChildAt("way/steps")->Children()[0]);
  EXPECT_EQ(Has("Soap"), soap + 2);
  EXPECT_FALSE(Managers::Progression->EventMode->HasProgressionMissionToClaim()) << "all at once";
}

TEST_F(ModeScreensTest, WhoHasNoTicketForAnExpeditionIsAskedFirst) {
  Set("ExpeditionTicket", 0);
  auto& page = Open(LuiViewType::StartRunBiWeeklyEventMode);
  auto answer = [&](const char* button) {
    Tap(*page.ChildAt("buttons/start"));
    Run(0.8);
    EXPECT_EQ(RunSpecifics(), "");
    Tap(button);
    Run(0.8);
    return RunSpecifics();
  };
  EXPECT_EQ(answer("no"), "");
  EXPECT_EQ(answer("yes"), "SpringClean");
  EXPECT_EQ(Managers::Run->RunSetup->ProgressionLoots->Id(), "FreeExpedition");
}

TEST_F(ModeScreensTest, PacksComeIntoSightWithTheFocus) {
  PlugGamepad();
  auto& page = Open(LuiViewType::StartRunBiWeeklyEventMode, "body/pages/packs");
  Tap("buttons/packs");
  Run(0.3);
  auto& last = *page.FindAll<PackUiHandler>().back()->Owner().ChildAt("buy");
  float edge = MiddleOf(page).x * 2;
  EXPECT_GT(MiddleOf(last).x, edge);
  for (int i = 0; i < 4; ++i) {
    Press(GamepadControl::DpadRight);
    Run(0.2);
  }
  EXPECT_TRUE(HasFocus(last));
  EXPECT_LT(MiddleOf(last).x, edge);
}

TEST_F(ModeScreensTest, AnExpeditionThatBeginsWhileOneLooksBringsItsOwnMissions) {
  auto& view = Open(LuiViewType::StartRunBiWeeklyEventMode, "body");
  auto& expeditions = *Managers::Progression->BiWeeklyEvent;
  now = DateTime(2026, 12, 30, 4);
  expeditions.GetCurrentEventConfig();  // as the page with the run asks
  expeditions.Missions->AllMissions().front()->DevCheatValidateMission();
  Tap(*view.ChildAt("tabs/buttons/missions"));
  Run(0.5);
  int postcards = Has("Postcards");
  Tap(view.ChildAt("pages/missions")->FindAll<MissionUiHandler>().front()->ClaimButton()->Owner());
  EXPECT_EQ(Has("Postcards"), postcards + 10);
  EXPECT_EQ(errors, std::vector<std::string>());
}

// But not under what the player reads.
TEST_F(ModeScreensTest, TheErrandOfTheNewDayIsShownAtOnce) {
  auto& left = *Open(LuiViewType::StartRunDailyMode, "safe/time/left").Find<Label>();
  now = {2026, 12, 24, 3, 59};
  Ui().OpenSimplePopup("Hm.");
  now = {2026, 12, 24, 4};
  Run(0.5);
  EXPECT_EQ(left.Text, "16h");
  Ui().CloseAllPopups();
  Run(1);
  EXPECT_EQ(left.Text, "1d");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ModeScreensTest, AnEventTellsEachDayHowLongItLasts) {
  OpenEvent();
  auto& left =
      *Ui().GetSceneView(LuiViewType::StartRunEventMode).Owner().ChildAt("body/time/left")->Find<Label>();
  EXPECT_EQ(left.Text, "11d 16h");
  now = now.AddDays(3);
  Run(1);
  EXPECT_EQ(left.Text, "8d 16h");
}

TEST_F(ModeScreensTest, OneMoreErrandADayIsHadForAnAd) {
  Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval = true;  // the ad itself can be left out
  auto& page = Open(LuiViewType::StartRunDailyMode, "safe");
  auto& more = *page.ChildAt("buttons/extra");
  ASSERT_TRUE(more.IsActive());
  Tap(more);
  Run(1);
  EXPECT_EQ(Has("ErrandTicket"), 3);
  EXPECT_FALSE(more.IsActive());
  Ui().CloseAllPopups();
  Run(1);
  Tap(*page.ChildAt("buttons/start"));
  EXPECT_EQ(RunSpecifics(), "Errand");
  EXPECT_EQ(Has("ErrandTicket"), 2);
}

}  // namespace
}  // namespace game
