// Who speaks, and what the player can do meanwhile.
#include "game/story/dialogs/dialogs.h"

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "game/story/dialogs/npc_dialogs.h"
#include "game/ui/framework/time_stop.h"
#include "game/ui/popups/lui_tutorial_hint.h"
#include "tests/game/progression/progression_fixture.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class DialogsTest : public ScreensTest {
 protected:
  // Three lines that can be skipped.
  static Ref<DialogSequenceConfig> Pickles() {
    auto& assets = Assets::Current();
    if (!assets.Has("Pickles"))
      assets.AddJson("pickles.json", R"({"Pickles": {"type": "DialogSequenceConfig", "Dialogs": [
        {"Actor": "GuildMaster", "Line": "Talk/Welcome1"}, {"Actor": "GuildMaster", "Line": "Talk/Welcome2"},
        {"Line": "Talk/Welcome3"}]}})");
    return assets.Load<DialogSequenceConfig>("Pickles");
  }
  static bool IsShown(std::string_view text) {
    return StateReport::Of("texts").dump().find(text) != std::string::npos;
  }
  void Begin(const Ref<DialogSequenceConfig>& sequence) {
    auto* screens = Ui().CurrentSceneController().Get();
    screens->StartRoutine(Ui().StartDialogs(sequence, true));
    Run(0.05);
  }
  void TapAnywhere() {
    Touch(TouchPhase::Began, {400, 500});
    Touch(TouchPhase::Ended, {400, 500});
  }
  void ExpectInputs(const char* afterWhat) {
    float before = HeroWalked();
    Press(Control::Named("Keyboard/D"), 0.3);
    EXPECT_GT(HeroWalked(), before + 0.3) << afterWhat;
    Press(Escape());
    EXPECT_EQ(Screen(), "Status") << afterWhat;
    Press(Escape());
    Run(0.5);
  }
};

TEST_F(DialogsTest, EachLineWaitsForWhatItAsks) {
  Assets::Current().AddJson("lines.json", R"({"Lines": {"type": "DialogSequenceConfig", "Dialogs": [
    {"Actor": "GuildMaster", "Line": "SmallTalk/Trivet1"},
    {"Actor": "Player", "Line": "Talk/Story3", "NextDialogButton": "JoystickUse", "Position": "TopLeft"},
    {"Actor": "Cartographer", "Line": "SmallTalk/Lint1", "NextDialogButton": "Interact"},
    {"HasDialogLine": false, "NextDialogButton": "ButtonClick", "HintPrefab": "TutorialHint", "ButtonToClickId": "menu"},
    {"Actor": "Mystery", "Line": "SmallTalk/LintEnd2"}]}})");
  Begin(Assets::Current().Load<DialogSequenceConfig>("Lines"));
  EXPECT_TRUE(IsShown("Wipe your feet"));
  EXPECT_TRUE(IsShown("Mrs. Trivet"));
  EXPECT_FALSE(IsShown("Skip"));
  Input::Current().Set(Control::Named("Keyboard/D"), {1, 0});  // which doesn't end what waits for it unread
  TapAnywhere();                                               // the line need not have come up
  Run(1);

  EXPECT_TRUE(IsShown("only a cellar"));
  EXPECT_TRUE(IsShown("Hob"));  // who is played
  TapAnywhere();
  Press(Control::Named("Keyboard/E"));
  Run(0.5);
  EXPECT_TRUE(IsShown("only a cellar"));
  Input::Current().Set(Control::Named("Keyboard/D"), {});
  Run(0.1);
  Press(Control::Named("Keyboard/D"), 0.1);
  Run(1);

  EXPECT_TRUE(IsShown("There was a door"));
  float stood = HeroWalked();
  Press(Control::Named("Keyboard/D"), 0.3);
  EXPECT_EQ(HeroWalked(), stood);
  Press(Control::Named("Keyboard/E"));
  Run(1);

  EXPECT_FALSE(IsShown("There was a door"));
  auto* hand = Ui().PopupCanvas()->FindInChildren<LuiTutorialHint>()->Owner().ChildAt("hand");
  auto menu = StateReport::Of("element", "menu")["position"];
  EXPECT_NEAR(MiddleOf(*hand).x, menu[0], 1);
  EXPECT_LT(MiddleOf(*hand).y, menu[1]);  // there is no room above
  TapAnywhere();
  Press(Escape());
  Run(0.5);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Tutorial);
  Tap("menu");
  Run(0.5);
  EXPECT_EQ(Screen(), "Status");  // the button does what it always does, and time stands
  Run(0.5);

  EXPECT_TRUE(IsShown("lean on the north"));
  Press(Control::Named("Keyboard/Return"));
  Run(0.5);
  EXPECT_FALSE(IsShown("lean on the north"));
  Press(Escape());
  Run(0.5);
  ExpectInputs("the last line");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(DialogsTest, AWornStickKeepsNobodyInALine) {
  Assets::Current().AddJson("walk.json", R"({"Walk": {"type": "DialogSequenceConfig", "Dialogs": [
    {"Actor": "GuildMaster", "Line": "SmallTalk/Trivet1", "NextDialogButton": "JoystickUse"}]}})");
  Input::Current().Set(Control::Named("Keyboard/D"), {1, 0});
  Begin(Assets::Current().Load<DialogSequenceConfig>("Walk"));
  Run(2);
  EXPECT_TRUE(IsShown("Wipe your feet"));
  Run(5);
  EXPECT_FALSE(IsShown("Wipe your feet"));
}

TEST_F(DialogsTest, SkippingEndsItAlsoBetweenTwoLines) {
  Begin(Pickles());
  Run(1);
  EXPECT_TRUE(IsShown("There you are"));
  Press(Escape());  // the interface hears nothing but the shortcut that skips
  Run(1);
  EXPECT_FALSE(IsShown("the pickles?"));
  ExpectInputs("the shortcut");

  Begin(Pickles());
  Run(1);
  TapAnywhere();
  Run(0.1);
  Tap("skip");
  Run(1);
  EXPECT_FALSE(IsShown("the pickles?"));
  ExpectInputs("a line that never came");
}

TEST_F(DialogsTest, ALineTakesBackWhatItAskedForHoweverItEnds) {
  Begin(Pickles());
  for (const char* key : {"Keyboard/Return", "Keyboard/Space", "Mouse/Left"}) {
    Run(1);
    Press(Control::Named(key));
  }
  Press(Control::Named("Keyboard/Return"));  // while the last line fades
  ExpectInputs("a key in the last moment");

  Begin(Assets::Current().Load<DialogSequenceConfig>("MrLintTalks1"));
  Run(1);
  Press(Control::Named("Keyboard/E"));
  Run(0.5);
  EXPECT_FALSE(IsShown("There was a door")) << "who asks with a key goes on with it";
  ExpectInputs("the key that asks");

  Begin(Pickles());
  Run(1);
  World::Current().LoadScene("TrainingRoom");
  Run(0.6);
  EXPECT_FALSE(IsShown("There you are"));
  ExpectInputs("a change of scene");
}

// Small talk begins in the middle of the game.
TEST_F(DialogsTest, OnlyOneSpeaksAndTheMenuWaitsFromTheFirstMoment) {
  Begin(Pickles());
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  Begin(Assets::Current().Load<DialogSequenceConfig>("MrLintTalks1"));
  EXPECT_FALSE(IsShown("There was a door"));
  EXPECT_TRUE(IsShown("There you are"));
  Press(Control::Named("Keyboard/E"));
  Run(1);
  EXPECT_TRUE(IsShown("There you are"));
  Tap("skip");
  Run(0.5);
  ExpectInputs("one refused dialog");
  Begin(Assets::Current().Load<DialogSequenceConfig>("MrLintTalks1"));
  EXPECT_TRUE(IsShown("There was a door"));
}

TEST_F(DialogsTest, PeopleSpeakWhileTheGameStands) {
  TimeStop stop;
  stop.Set(true);
  Begin(Pickles());
  for (int i = 0; i < 3; ++i) {
    Run(0.8);
    TapAnywhere();
  }
  Run(0.5);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  stop.Set(false);
}

// What there is to tell, and when.

class NpcDialogsTest : public ProgressionTest {
 protected:
  NpcDialogsTest() {
    Author({{"Came", R"(TrackerConfig")"},
            {"Won", R"(TrackerConfig")"},
            {"Hello", R"(CutsceneUnlockerConfig", "_priority": 1)"},
            {"Letter", R"(CutsceneUnlockerConfig", "_priority": 5)"},
            {"Secret", R"(CutsceneUnlockerConfig", "_priority": 5)"}});
    assets.AddJson("talk.json", R"({
      "HasCome": {"type": "UnlockableMechanicConfig", "_requiredTrackers": ["Came"]},
      "HasWon": {"type": "UnlockableMechanicConfig", "_requiredTrackers": ["Won"]},
      "Early1": {"type": "DialogSequenceConfig"}, "Early2": {"type": "DialogSequenceConfig"},
      "Late": {"type": "DialogSequenceConfig"}, "End": {"type": "DialogSequenceConfig"},
      "Talk": {"type": "NpcUnlockableDialogsConfig",
        "_unlockableDialogs": [
          {"DialogUmc": "HasCome", "DialogCutscene": "Hello"},
          {"DialogUmc": "HasCome", "DialogCutscene": "Letter", "UmcToBeOver": "HasWon"},
          {"DialogUmc": "HasCome", "DialogCutscene": "Secret"}],
        "_fluffDialogs": {
          "DialogSteps": [{"TrackerRequiredForInteraction": "Won", "Dialogs": ["Late"]},
                          {"TrackerRequiredForInteraction": "Came", "Dialogs": ["Early1", "Early2"]}],
          "DialogsWhenFluffDialogsEnded": ["End"]}}})");
  }
  void SetUp() override { talk = assets.Load<NpcUnlockableDialogsConfig>("Talk"); }
  std::string Lore() const {
    auto lore = talk->GetLoreDialogToPlay();
    return lore ? lore->Id() : "";
  }
  std::string Chat(int index) const {
    auto dialog = talk->GetFluffDialog(index);
    return dialog ? dialog->AssetName() : "";
  }
  void Watch(const char* id) {
    Inventory().SetCutsceneAsWatched(*assets.Load<InventoryItemCutsceneUnlockerConfig>(id));
  }

  Ref<NpcUnlockableDialogsConfig> talk;
};

TEST_F(NpcDialogsTest, WhatMattersMostIsToldFirstAndOnceUnlessItWaitsForSomething) {
  EXPECT_EQ(Lore(), "");
  Inventory().UpdateItemAmount("Came", 1, false);
  EXPECT_EQ(Lore(), "Letter");
  Watch("Letter");
  EXPECT_EQ(Lore(), "Letter");  // until the player has won
  Inventory().UpdateItemAmount("Won", 1, false);
  EXPECT_EQ(Lore(), "Secret");
  Watch("Secret");
  EXPECT_EQ(Lore(), "Hello");
  Watch("Hello");
  EXPECT_EQ(Lore(), "");
}

TEST_F(NpcDialogsTest, SmallTalkFollowsTheStoryAndNeverEnds) {
  EXPECT_EQ(Chat(0), "");
  Inventory().UpdateItemAmount("Came", 1, false);
  EXPECT_EQ(Chat(0) + " " + Chat(1) + " " + Chat(2), "Early1 Early2 End");
  Inventory().UpdateItemAmount("Won", 1, false);
  EXPECT_EQ(Chat(0) + " " + Chat(1), "Late End");
}

}  // namespace
}  // namespace game
