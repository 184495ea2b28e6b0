// The cracks: how far one may go, and the menu that leads into them.
#include "engine/drawing/screen.h"
#include "engine/input/input.h"
#include "engine/ui/image.h"
#include "engine/world.h"
#include "game/core/settings_manager.h"
#include "game/floors/interactables/sequence_alteration_effects.h"
#include "game/hub/start_run/school_stabilization_ui_handler.h"
#include "game/live/game_metrics.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/save/full_save.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_centering_scroll_view.h"
#include "tests/game/app/test_analytics.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class CracksTest : public ScreensTest {
 protected:
  static FractureModeController& Cracks() { return *Managers::Progression->FractureMode; }
  static void Win(int cracks) {
    for (int i = 1; i <= 4; ++i) Give("BeatChapter" + std::to_string(i));
    for (int i = 1; i <= cracks; ++i) Give("BeatCrack" + std::to_string(i));
  }
  static void WinRun(const char* specifics) {
    GameMetricContext run;
    run.RandomSeed = true;
    run.SpecificConfig = Assets::Current().Load<RunSpecificConfig>(specifics);
    Managers::GameMetrics->HandleEvent(GameMetricType::RunFinished,
                                       RunFinishedGameMetricSpecifications(true, 1, 9, 600, nullptr), &run);
  }

  void Open() {
    Ui().ShowSceneView(LuiViewType::StartRunFractureMode);
    Run(0.4);
  }
  void Close() {
    Ui().CurrentSceneController()->CloseCurrentViews(1);
    Run(0.6);
  }
  static SceneObject& Part(const std::string& path) {
    return *Ui().GetSceneView(LuiViewType::StartRunFractureMode).Owner().ChildAt("safe/" + path);
  }
  static std::string Name() { return Part("panel/name").Find<Label>()->Text; }
  static bool CanStart() { return Part("panel/buttons/start").Find<LuiButton>()->Interactable(); }
  static SceneObject& Row(int index) { return *Part("levels/view/rows").Children()[index]; }
  static int Middle() { return Part("levels").Find<LuiCenteringScrollView>()->CurrentCenteredIndex(); }
  static void Stabilize(School school) {
    Part("panel/buttons/school")
        .Find<SchoolStabilizationUiHandler>()
        ->OnSchoolSelected(SelectSchoolResult(school));
  }
};

TEST_F(CracksTest, OneMayGoAsFarAsTheFirstThatIsNotWon) {
  EXPECT_EQ(Cracks().IndexOfCurrentLevel(), -1);
  EXPECT_EQ(Cracks().IndexOfFirstLevelUnbeaten(), 0);
  Give("BeatChapter4");
  EXPECT_EQ(Cracks().IndexOfCurrentLevel(), 0);
  Give("BeatCrack2");  // out of turn: it opens the third, and the way there is still closed
  EXPECT_EQ(Cracks().IndexOfCurrentLevel(), 0);
  for (int won = 1; won <= 5; ++won) {
    Give("BeatCrack" + std::to_string(won));
    int next = std::min(won == 1 ? 2 : won, 4);
    EXPECT_EQ(Cracks().IndexOfCurrentLevel(), next) << won;
    EXPECT_EQ(Cracks().IndexOfFirstLevelUnbeaten(), next) << won;
  }
}

TEST_F(CracksTest, ARewardIsToldOfWhenItComesAndWhenItGoes) {
  int updates = 0;
  Cracks().OnFractureModeUpdated += {&listener, [&] { ++updates; }};
  WinRun("Chapter1Run");
  EXPECT_EQ(updates, 0);
  for (int time = 0; time < 2; ++time) WinRun("Crack2Run");
  EXPECT_EQ(updates, 1);
  EXPECT_TRUE(Cracks().HasRewardsToClaim());

  SerializableFullSaveState save;
  Managers::Progression->StoreIn(save);
  save.FractureMode->Levels[1].Missions.Set("Forgotten", {1, false});
  Managers::Progression->Initialize(save);
  Cracks().OnFractureModeUpdated += {&listener, [&] { ++updates; }};
  auto mission = Cracks().Levels[1]->Missions.front();
  EXPECT_EQ(mission->GenerateDescription(), "Win in the crack \"A Light Snore\".");
  mission->ClaimRewards("", false, false);
  EXPECT_EQ(updates, 2);
  EXPECT_FALSE(Cracks().HasRewardsToClaim());
  EXPECT_EQ(Cracks().ToSerializable().Levels[1].Missions.size(), 1u);
}

TEST_F(CracksTest, TheMenuOpensWhereOneWasButNotBeyondWhatIsStillToWin) {
  Win(2);
  for (auto [stored, opened] : {std::pair(4, 2), {1, 1}, {2, 2}}) {
    SettingsManager::SetFractureSelectedLevel(stored);
    Open();
    EXPECT_EQ(Middle(), opened);
    EXPECT_EQ(SettingsManager::TryGetFractureSelectedLevel(), opened);
    EXPECT_TRUE(CanStart());
    Close();
  }
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(CracksTest, WhatIsFurtherDownCanBeLookedAtOnly) {
  Win(1);
  PlugGamepad();
  Open();
  EXPECT_EQ(Name(), "A Light Snore");
  Press(GamepadControl::RightShoulder);
  Run(0.2);
  EXPECT_EQ(Name(), "A Light Snore") << "it waits until the list stands";
  Run(0.2);
  EXPECT_EQ(Name(), "The Other Side");
  EXPECT_FALSE(CanStart());
  EXPECT_EQ(Row(2).ChildAt("objective")->Find<Label>()->Text, "Win in the crack before this one first.");
  EXPECT_TRUE(Row(2).ChildAt("head/lock")->IsActive());

  Tap(Row(1));
  Run(0.5);
  EXPECT_EQ(Name(), "A Light Snore");
  EXPECT_EQ(Middle(), 1);
  EXPECT_TRUE(CanStart());
  EXPECT_FALSE(Row(1).ChildAt("head/lock")->IsActive());
  EXPECT_TRUE(Row(0).ChildAt("head/check")->IsActive());
}

TEST_F(CracksTest, AGamepadChoosesACrackReadsWhatMakesItHarderAndBeginsIt) {
  Win(2);
  PlugGamepad();
  Open();
  Press(GamepadControl::LeftShoulder);
  Run(0.4);
  using enum GamepadControl;
  for (auto button : {DpadLeft, DpadLeft, South}) Press(button);  // over the school
  auto& description = *Row(1).ChildAt("modifiers/descriptions")->Children()[0];
  EXPECT_EQ(description.FindInChildren<Label>()->Text,
            "Now and then a light goes on, and every foe hurries.");
  EXPECT_TRUE(description.ChildAt("button")->Find<Selectable>()->IsSelected());
  for (auto button : {DpadRight, DpadDown, DpadRight, South}) Press(button);
  Run(0.6);
  ASSERT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
  EXPECT_EQ(Managers::Run->RunSetup->SpecificConfig->Id(), "Crack2");
}

TEST_F(CracksTest, BriskPressesBeginOneThatCostsNothing) {
  Win(0);
  Ui().ShowSceneView(LuiViewType::StartRunSelectGameMode);
  Run(0.5);
  auto& modes = Ui().GetSceneView(LuiViewType::StartRunSelectGameMode).Owner();
  modes.ChildAt("safe/modes/cards/cracks/choose")->Find<Button>()->Select();
  for (int press = 0; press < 4; ++press) {
    Press(Control::Named("Keyboard/Return"));
    Run(0.45);
  }
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
}

TEST_F(CracksTest, TwoTapsOnTheWayToThemBeginNone) {
  engine::Screen::Current().SetSize(1600, 720);  // where the one button lies on the other
  Win(0);
  Ui().ShowSceneView(LuiViewType::StartRunSelectGameMode);
  Run(1);
  auto& modes = Ui().GetSceneView(LuiViewType::StartRunSelectGameMode).Owner();
  auto finger = MiddleOf(*modes.ChildAt("safe/modes/cards/cracks/choose"));
  for (int tap = 0; tap < 2; ++tap) {
    Touch(TouchPhase::Began, finger);
    Touch(TouchPhase::Ended, finger);
    Run(0.5);
  }
  Run(1);
  ASSERT_EQ(Screen(), "StartRunFractureMode");
  Tap(Part("panel/buttons/start"));
  Run(1);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
}

TEST_F(CracksTest, ARowShowsAsMuchOfTheWayAsIsKnown) {
  Win(4);
  Open();
  auto signs = [&](int row) {
    Tap(Row(row));
    Run(0.5);
    std::string names;
    for (auto* image : Row(row).ChildAt("head/places")->FindAll<Image>())
      names += image->Sprite->AssetName() + " ";
    return names;
  };
  EXPECT_EQ(signs(4), "SlotUnknown SlotUnknown ");
  EXPECT_EQ(signs(2), "PlaceAttic PlaceCellars ");
  std::string shuffled = signs(3);
  EXPECT_EQ(shuffled.find("SlotUnknown"), std::string::npos);

  Tap(Part("panel/buttons/start"));
  Run(0.6);
  std::string led;
  for (const auto& biome : Managers::Run->RunSetup->SelectedBiomes)
    led += biome->BiomeIcon()->AssetName() + " ";
  EXPECT_EQ(led, shuffled);
}

TEST_F(CracksTest, AVictoryOpensTheNextAndHasItsReward) {
  Win(0);
  Open();
  Tap(Part("panel/buttons/start"));
  for (int i = 0; i < 200 && !Managers::Run->CurrentRoomStartTime; ++i) Run(0.1);  // over the map
  ASSERT_TRUE(Managers::Run->CurrentRoomStartTime);
  Managers::Run->RunEndWin();
  Run(5);
  Managers::Run->ValidateRunResult(false);
  Run(3);
  EXPECT_EQ(Cracks().IndexOfCurrentLevel(), 1);
  EXPECT_TRUE(Cracks().Levels[0]->HasRewardsToClaim());
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(CracksTest, TheFirstSchoolCostsOneAndIsPaidOnce) {
  Win(0);
  TestAnalytics analytics;
  Open();
  Stabilize(School::Ice);
  EXPECT_FALSE(CanStart()) << "nothing to pay with";
  Give("Weathervane", 2);
  EXPECT_TRUE(CanStart());

  auto& start = Part("panel/buttons/start");
  Tap(start);
  Run(0.2);
  Tap(start);
  EXPECT_EQ(Has("Weathervane"), 2);
  Run(0.5);
  EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::InRun);
  EXPECT_EQ(Managers::Run->RunSetup->SpecificConfig->Id(), "Crack1");
  EXPECT_EQ(Managers::Run->RunSetup->AreasSetups.front().MajorSchool(), School::Ice);
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 4);
  EXPECT_EQ(Has("Weathervane"), 1);
  EXPECT_NE(analytics.heard.find("Weathervane-1 fractureStabilization"), std::string::npos)
      << analytics.heard;
}

}  // namespace
}  // namespace game
