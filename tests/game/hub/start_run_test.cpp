// Where runs begin: ways to play, the chapters of the story, and what is chosen for a run.
#include "engine/ui/image.h"
#include "engine/world.h"
#include "game/core/settings_manager.h"
#include "game/hub/start_run/school_stabilization_ui_handler.h"
#include "game/live/missions/mission_widgets.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_centering_scroll_view.h"
#include "tests/game/app/test_analytics.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class StartRunTest : public ScreensTest {
 protected:
  void Win(int chapters) {
    for (int i = 1; i <= chapters; ++i) Give("BeatChapter" + std::to_string(i));
  }
  void Open(LuiViewType view) {
    Ui().ShowSceneView(view);
    Run(0.4);
  }
  static SceneObject& View(LuiViewType view) { return Ui().GetSceneView(view).Owner(); }
  static SceneObject& Part(const char* path) {
    return *View(LuiViewType::StartRunStoryMode).ChildAt(std::string("safe/") + path);
  }
  static std::string Text(const char* path) { return Part(path).Find<Label>()->Text; }
  static std::string Title() { return Text("header/title"); }
  static bool CanStart() { return Part("start").Find<LuiButton>()->Interactable(); }
  static int Middle() {
    return View(LuiViewType::StartRunStoryMode)
        .ChildAt("map")
        ->Find<LuiCenteringScrollView>()
        ->CurrentCenteredIndex();
  }
  static std::string RunSpecifics() {
    bool isInRun = Managers::Run->CurrentRunState() == CurrentRunState::InRun;
    return isInRun ? Managers::Run->RunSetup->SpecificConfig->Id() : "";
  }
};

TEST_F(StartRunTest, TheLatestOpenChapterBeginsWithItsOwnDepth) {
  Win(2);
  Open(LuiViewType::StartRunSelectGameMode);
  Tap(*View(LuiViewType::StartRunSelectGameMode).ChildAt("safe/modes/cards/story/choose"));
  Run(0.5);
  EXPECT_EQ(Title(), "Chapter 3");
  EXPECT_EQ(Middle(), 2);
  EXPECT_EQ(Text("missionChapter"), "Reward of chapter 1") << "the first that wasn't taken";

  Tap(Part("start"));
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  EXPECT_EQ(RunSpecifics(), "");
  Run(0.6);
  EXPECT_EQ(RunSpecifics(), "Chapter3");
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 2);
  EXPECT_EQ(Managers::Run->RunSetup->RewardsAscensionLevel, 2);
  Run(2);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base) << "once he sees the map";
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(StartRunTest, TheStoryIsIntroducedOnceAndTheWayLeadsThroughTheGate) {
  for (const char* unlocker : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
    Managers::Progression->Inventory->SetCutsceneAsWatched(
        *Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(unlocker));
  TestAnalytics analytics;
  auto goDown = [&] {
    World::Current().LoadScene("Hub");
    Run(5);                 // whoever comes from below climbs the stairs first
    Ui().CloseAllPopups();  // greetings and gifts
    Run(1);
    analytics.heard.clear();
    Open(LuiViewType::StartRunStoryMode);
    Tap(Part("start"));
    for (int i = 0; i < 200 && World::Current().CurrentScene() == "Hub"; ++i) {
      Touch(TouchPhase::Began, {400, 500});  // whatever is said
      Touch(TouchPhase::Ended, {400, 500});
      Run(0.5);
    }
    EXPECT_EQ(RunSpecifics(), "Chapter1");
    return analytics.heard;
  };
  EXPECT_EQ(goDown(), "saw:StoryIntroduction over started saw:EnterPortal over ");
  Managers::Run->LeaveRunCleanup();
  EXPECT_EQ(goDown(), "started saw:EnterPortal over ");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StartRunTest, AHeldShoulderButtonLeadsToTheLastChapter) {
  PlugGamepad();
  Open(LuiViewType::StartRunStoryMode);
  auto hold = [&](GamepadControl control, double seconds) {
    Input::Current().Set(control, {1, 0});
    Run(seconds);
    std::string title = Title();
    Input::Current().Set(control, {});
    Run(0.3);
    return title;
  };
  using enum GamepadControl;
  struct Case {
    GamepadControl control;
    double seconds;
    const char* title;
  };
  for (auto [control, seconds, title] :
       {Case{RightShoulder, 0.35, "Chapter 2"}, Case{LeftShoulder, 0.02, "Chapter 1"},
        Case{RightShoulder, 0.45, "Chapter 3"}, Case{RightShoulder, 1, "Chapter 4"},
        Case{RightShoulder, 1, "Chapter 4"}, Case{LeftShoulder, 0.55, "Chapter 1"}}) {
    EXPECT_EQ(hold(control, seconds), title);
    EXPECT_EQ(Middle(), title[8] - '1');
    EXPECT_EQ(CanStart(), title == std::string("Chapter 1"));
    EXPECT_FALSE(Selected().empty());
  }
}

TEST_F(StartRunTest, WhatIsStillToComeCanBeLookedAtOnly) {
  Win(3);
  Open(LuiViewType::StartRunStoryMode);
  auto& map = *View(LuiViewType::StartRunStoryMode).ChildAt("map");
  Vec2 start = MiddleOf(map);
  Touch(TouchPhase::Began, start);
  for (int i = 1; i <= 10; ++i) Touch(TouchPhase::Moved, start - Vec2{60.f * i, 0});
  Run(0.5);
  Touch(TouchPhase::Ended, start - Vec2{600, 0});
  Run(0.5);
  EXPECT_EQ(Title(), "More to come");
  EXPECT_FALSE(CanStart());
  Tap(Part("previous"));
  Run(0.3);
  EXPECT_EQ(Title(), "Chapter 4");
  EXPECT_TRUE(CanStart());
}

TEST_F(StartRunTest, WhoFlicksTheMapAndTapsBeginsWhatStoodThere) {
  Win(1);
  Open(LuiViewType::StartRunStoryMode);
  Run(0.5);
  Vec2 start = MiddleOf(*View(LuiViewType::StartRunStoryMode).ChildAt("map"));
  Touch(TouchPhase::Began, start);
  for (int i = 1; i <= 4; ++i) Touch(TouchPhase::Moved, start - Vec2{90.f * i, 0});
  Touch(TouchPhase::Ended, start - Vec2{360, 0});
  Run(0.5);  // it glides on until he is on his way
  std::string shown = Title();
  Tap(Part("start"));
  Run(1);
  EXPECT_EQ(shown, "Chapter 2");
  EXPECT_NE(Title(), shown) << "the map glides on";
  EXPECT_EQ(RunSpecifics(), "Chapter2");
}

TEST_F(StartRunTest, NightmaresWaitForTheEndOfTheStory) {
  Open(LuiViewType::StartRunStoryMode);
  auto nightmare = [&] {
    Tap(Part("difficulty"));
    Run(1.2);
    EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
    return SettingsManager::GetCurrentStoryMenuMode() == StoryDifficultyMode::Nightmare;
  };
  auto& toggle = *Part("difficulty").Find<Toggle>();
  EXPECT_FALSE(nightmare());
  EXPECT_FALSE(toggle.IsOn);
  EXPECT_EQ(Text("objective"), "Finish chapter 4 of the story first.");

  Win(4);
  EXPECT_TRUE(nightmare());
  EXPECT_TRUE(toggle.IsOn);
  EXPECT_TRUE(Part("dangers/modifiers").IsActive());
  EXPECT_EQ(Text("missionChapter"), "Reward of nightmare 1");
  Tap(Part("start"));
  Run(0.6);
  EXPECT_EQ(RunSpecifics(), "Nightmare1");
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 4);
}

TEST_F(StartRunTest, ARewardIsClaimedOnceAndGivesWayToTheNext) {
  TestAnalytics analytics;
  Open(LuiViewType::StartRunStoryMode);
  Part("mission").Find<MissionUiHandler>()->OnValidateMission();
  Run(0.02);
  Tap(Part("mission/claim"));
  Run(0.5);
  EXPECT_NE(analytics.heard.find("Crystals+30 story-Normal"), std::string::npos) << analytics.heard;
  EXPECT_EQ(Text("missionChapter"), "Reward of chapter 2");
  EXPECT_TRUE(Ui().IsPopupOpen());
}

TEST_F(StartRunTest, ACardOpensWhileOneLooksAtIt) {
  auto& card = Show(
      R"({"template": "ModeCard", "with": [{"type": "ModeCardUiHandler", "_gameModeUmc": "CanPlayNightmare"}]})");
  auto state = [&] {
    return std::tuple(card.ChildAt("choose")->Find<LuiButton>()->Interactable(),
                      card.ChildAt("picture/lock")->IsActive(), card.ChildAt("text")->IsActive());
  };
  EXPECT_EQ(state(), std::tuple(false, true, false));
  EXPECT_EQ(card.ChildAt("objective")->Find<Label>()->Text, "Finish chapter 4 of the story first.");
  Win(3);
  EXPECT_EQ(state(), std::tuple(false, true, false));
  Give("BeatChapter4");
  EXPECT_EQ(state(), std::tuple(true, false, true));
}

TEST_F(StartRunTest, WhoTapsTwiceOnAWayToPlayIsNotYetOnHisWay) {
  Win(4);
  PlugGamepad();
  for (auto [card, screen] : {std::pair("story", "StartRunStoryMode"),
                              {"cracks", "StartRunFractureMode"},
                              {"errand", "StartRunDailyMode"}}) {
    SCOPED_TRACE(card);
    Open(LuiViewType::StartRunSelectGameMode);
    View(LuiViewType::StartRunSelectGameMode)
        .ChildAt("safe/modes/cards/" + std::string(card) + "/choose")
        ->Find<Selectable>()
        ->Select();
    Press(GamepadControl::South);
    Run(0.15);
    Press(GamepadControl::South);
    Run(0.8);
    EXPECT_EQ(Screen(), screen);
    EXPECT_EQ(RunSpecifics(), "");
  }
  Press(GamepadControl::South);
  Run(0.8);
  EXPECT_NE(RunSpecifics(), "");
}

TEST_F(StartRunTest, TheFirstSchoolIsChosenForAsLongAsTheScreenIsOpen) {
  auto& object = Show(R"({"template": "SchoolStabilization"})");
  auto& widget = *object.Find<SchoolStabilizationUiHandler>();
  int updates = 0;
  widget.OnStabilizationUpdated += {&listener, [&] { ++updates; }};
  auto choose = [&](const std::string& button) {
    Tap(object);
    Run(0.8);
    for (auto* label : Ui().PopupCanvas()->FindAll<Label>())
      if (label->Text == button) Tap(label->Owner());
    Run(0.8);
    return widget.StabilizedSchool;
  };
  EXPECT_EQ(choose("Leave it"), School::None);
  EXPECT_EQ(choose("Ice"), School::Ice);
  EXPECT_EQ(choose(""), School::None) << "the second press takes it back";
  EXPECT_EQ(choose("Ice"), School::Ice);
  EXPECT_EQ(updates, 4);
  choose("");
  Tap(object);
  Run(0.8);
  EXPECT_EQ(Screen(), "SchoolSelectionPopup");
  Press(Escape());
  Run(0.8);
  EXPECT_EQ(Screen(), "Hud");
  object.SetActive(false);
  object.SetActive(true);
  EXPECT_FALSE(widget.HasStabilized());
}

TEST_F(StartRunTest, DevelopersStartAnyRunAgain) {
  Managers::Progression->GetCurrentCharacterExplorationProgression().MaxAscensionBeaten = 3;
  Open(LuiViewType::StartRunDevMode);
  auto& view = View(LuiViewType::StartRunDevMode);
  EXPECT_FALSE(view.ChildAt("safe")->IsActive()) << "there is nothing for players";
  view.ChildAt("safe")->SetActive(true);
  Run(0.1);
  auto& depth = *view.ChildAt("safe/numbers/depth")->Find<TextInput>();
  EXPECT_EQ(depth.Text, "4");
  depth.Text = "deep";
  view.ChildAt("safe/numbers/seed")->Find<TextInput>()->Text = "77";
  Tap(*view.ChildAt("safe/runs/1"));
  Run(0.02);
  EXPECT_EQ(RunSpecifics(), "Chapter2");
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 0);
  EXPECT_EQ(Managers::Run->RunSetup->Seed, 77);
}

}  // namespace
}  // namespace game
