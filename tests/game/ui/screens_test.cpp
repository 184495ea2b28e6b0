// Which screen has the player's attention, and what becomes of the others.
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/text/languages.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/settings_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/feedback/ui_particle.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/popups/save_conflict_popup.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

void Describe(const SceneObject& place) {
  Managers::GlobalUi->DisplayStatusDescriptionTooltip(Assets::Current().Load<PassiveConfig>("BlackIce").Get(),
                                                      place);
}

TEST_F(ScreensTest, BackClosesWhatLiesOnTopAndGivesTheFocusBack) {
  Press(Escape());
  EXPECT_EQ(Screen(), "Status");
  EXPECT_TRUE(TimeStands());
  Run(0.4);
  Ui().GetSceneView(LuiViewType::Status)
      .Owner()
      .ChildAt("columns/buttons/leave")
      ->Find<Selectable>()
      ->Select();
  int answers = 0;
  Ui().OpenYesNoPopup("Sure?", {}, [&] { ++answers; });
  EXPECT_EQ(Selected(), "no");

  Describe(Ui().GetSceneView(LuiViewType::Status).Owner());
  Run(0.1);
  Press(Escape());  // the tooltip
  EXPECT_EQ(StateReport::Of("screens")["back"], Json({"hud", "pause", "YesNoPopup"}));
  Press(Escape());  // too early for the popup, which stays as it is
  Tap("buttons/no");
  EXPECT_EQ(Screen(), "YesNoPopup");
  EXPECT_EQ(answers, 0);
  EXPECT_EQ(StateReport::Of("element", "buttons/no")["usable"], true);
  Run(0.4);
  Press(Escape());
  EXPECT_EQ(Screen(), "Status");
  EXPECT_EQ(Selected(), "leave");
  Run(0.3);
  EXPECT_TRUE(TimeStands());  // the menu's own wish

  Press(Escape());
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_FALSE(TimeStands());
  Press(Control::Named("Keyboard/D"), 0.3);
  EXPECT_GT(HeroWalked(), 0.5);
  EXPECT_EQ(errors, std::vector<std::string>());
}

// Keys and gamepads reach what is selected, wherever it is.
TEST_F(ScreensTest, WhatIsLeftHearsNothingMoreWhileItFades) {
  PlugGamepad();
  Press(GamepadControl::Start);
  Run(0.4);
  int closed = 0;
  Ui().GetSceneView(LuiViewType::Status)
      .Owner()
      .ChildAt("columns/buttons/continue")
      ->Find<LuiButton>()
      ->OnClick += {&listener, [&] { ++closed; }};
  for (int i = 0; i < 3; ++i) {
    Press(GamepadControl::South);
    Run(0.15);
  }
  EXPECT_EQ(closed, 1);
  EXPECT_EQ(Screen(), "Hud");
  Run(0.5);
  Press(GamepadControl::Start);
  Run(0.1);
  Press(GamepadControl::Start);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(ScreensTest, ATooltipGoesWithWhatItDescribes) {
  auto isShown = [] { return Ui().Owner().ChildAt("layers/tooltips/background")->IsActive(); };
  auto describe = [&] {
    Press(Escape());
    auto& menu = Ui().GetSceneView(LuiViewType::Status).Owner();
    Describe(menu);
    EXPECT_TRUE(isShown());
  };
  describe();
  Ui().CurrentSceneController()->CloseAllViews();
  EXPECT_FALSE(isShown());
  describe();
  Ui().OpenSimplePopup("Look!");
  EXPECT_FALSE(isShown());
  Ui().CloseAllPopups();
  Run(0.7);
  Ui().CloseAllPopups();
  describe();
  World::Current().LoadScene("TrainingRoom");
  Run(0.6);
  EXPECT_FALSE(isShown());
  EXPECT_EQ(StateReport::Of("screens")["back"], Json({"hud"}));
}

TEST_F(ScreensTest, KeysStayOnADescriptionAndComeBack) {
  Press(Escape());
  Run(0.5);
  Press(Control::Named("Keyboard/Down"));
  auto opener = Selected();
  auto& description = *Ui().Owner().ChildAt("layers/tooltips/description");
  Describe(Ui().GetSceneView(LuiViewType::Status).Owner());
  for (const char* key :
       {"Keyboard/Left", "Keyboard/Up", "Keyboard/Right", "Keyboard/Down", "Keyboard/Return"}) {
    Press(Control::Named(key));
    EXPECT_TRUE(HasFocus(description)) << key;
  }
  Press(Escape());
  EXPECT_FALSE(description.IsActive());
  EXPECT_EQ(Selected(), opener);
}

TEST_F(ScreensTest, NobodyWalksBelowAPopup) {
  Press(Escape());
  Ui().OpenComingSoonPopup();
  Ui().CurrentSceneController()->CloseAllViews();
  Press(Control::Named("Keyboard/D"), 0.3);
  EXPECT_LT(HeroWalked(), 0.01);
  Run(0.7);
  Press(Escape());
  Press(Control::Named("Keyboard/D"), 0.3);
  EXPECT_GT(HeroWalked(), 0.5);
}

TEST_F(ScreensTest, WhoUsesKeysSeesWhatTheyMean) {
  auto isSeen = [] { return engine::Ui::Current().ActiveDispatcher()->ShowsSelection(); };
  EXPECT_FALSE(isSeen());
  Press(Escape());
  EXPECT_TRUE(isSeen());
  Ui().OpenYesNoPopup("Sure?", {}, {});
  Run(0.7);
  Tap("panel");
  EXPECT_EQ(Selected(), "");
  Press(Control::Named("Keyboard/Return"));
  EXPECT_EQ(Selected(), "no");  // and not more
  EXPECT_EQ(Screen(), "YesNoPopup");
}

TEST_F(ScreensTest, ALongMessageLeavesItsButtonOnTheScreen) {
  std::string message;
  while (message.size() < 2000) message += "Forty years, and no visitors. ";
  Ui().OpenSimplePopup(message);
  Run(0.7);
  EXPECT_GT(StateReport::Of("element", "okay")["position"][1], 50);
  auto top = [] { return StateReport::Of("element", "message/view/text")["position"][1].get<float>(); };
  float before = top();
  Input::Current().Set(Control::Named("Keyboard/PageDown"), {1, 0});
  Run(0.5);
  EXPECT_GT(top(), before + 100);
}

TEST_F(ScreensTest, TheBannerWaitsInMenus) {
  auto& banner = *Ui().Owner().ChildAt("layers/banner");
  auto isSeen = [&] { return LayoutRect::Of(banner)->Position.y < 0; };
  Ui().DisplayNotification("Found a spoon");
  Run(1);
  EXPECT_TRUE(isSeen());
  Press(Escape());
  EXPECT_FALSE(isSeen());
  Run(5);
  EXPECT_FALSE(isSeen());
  Press(Escape());
  Run(1);
  EXPECT_TRUE(isSeen());
  Run(7);
  EXPECT_FALSE(isSeen());
}

TEST_F(ScreensTest, AnAnswerCountsOnceAndNotBeforeItCanBeMeant) {
  int answers = 0;
  Ui().OpenYesNoPopup("Buy it?", [&] { ++answers; }, {});
  Run(0.15);
  Tap("buttons/yes");
  EXPECT_EQ(answers, 0);
  Run(0.5);
  Tap("buttons/yes");
  Run(0.1);
  Tap("buttons/yes");  // while it fades
  EXPECT_EQ(answers, 1);
  Run(0.3);
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(ScreensTest, NobodyAgreesByTappingOnWhereAQuestionOpens) {
  int answers = 0;
  Ui().OpenYesNoPopup("Begin a new game?",
                      [&] { Ui().OpenYesNoPopup("Lose everything?", [&] { ++answers; }, {}); }, {});
  Run(1);
  for (int tap = 0; tap < 6; ++tap) {
    Tap("buttons/yes");
    Run(0.4);
  }
  EXPECT_EQ(answers, 0);
  Run(0.4);
  Tap("buttons/yes");
  EXPECT_EQ(answers, 1);
}

TEST_F(ScreensTest, ABrokenScriptKeepsNoPopupOpen) {
  Ui().RegisterScriptEventCallback("Close", [] { throw std::runtime_error("no such scene"); });
  Ui().OpenSimplePopup("Look!");
  Run(0.7);
  Press(Escape());
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(ScreensTest, TimeGoesOnWhoeverTakesAPopupAway) {
  auto stops = [&] { return Ui().InstantiatePopup("SimplePopup").Find<LuiPopup>(); };
  EXPECT_TRUE((stops(), TimeStands()));
  Destroy(stops()->Owner());
  Run(0.02);
  EXPECT_TRUE(TimeStands());  // the first one is still there
  Ui().PopupCanvas()->Children().front()->SetActive(false);
  EXPECT_FALSE(TimeStands());
  EXPECT_EQ(Screen(), "Hud");

  Press(Escape());
  EXPECT_TRUE(TimeStands());
  Assets::Current().AddJson("next.json", R"({"Next": {}})");
  World::Current().LoadScene("Next");
  Run(0.05);
  EXPECT_FALSE(TimeStands());
  EXPECT_EQ(Screen(), "");
}

// The first thing that a player may see is a popup that stops time.
TEST_F(ScreensTest, APopupIsSeenAndClosedWhateverFadesBehindIt) {
  auto isBlack = [] { return Ui().Owner().ChildAt("layers/black")->IsActive(); };
  Ui().ToggleBlackOverlay(true, true);
  Ui().FadeFromBlack();
  Ui().OpenSimplePopup("Welcome");
  Run(0.6);
  EXPECT_TRUE(TimeStands());
  EXPECT_FALSE(isBlack());
  World::Current().LoadScene("TrainingRoom");
  Run(0.6);
  EXPECT_TRUE(TimeStands());
  EXPECT_FALSE(isBlack());
  Press(Escape());
  Run(0.3);
  EXPECT_FALSE(TimeStands());
  EXPECT_EQ(Screen(), "Hud");
}

TEST_F(ScreensTest, AnotherSceneBringsNoSecondSetOfServices) {
  auto* ui = Managers::GlobalUi.Get();
  World::Current().LoadScene("TrainingRoom");
  Run(0.6);
  EXPECT_EQ(Managers::GlobalUi.Get(), ui);
  Press(Escape());
  EXPECT_EQ(Screen(), "Status");
  EXPECT_EQ(
      std::ranges::count(World::Current().Objects(), "Managers", [](auto& object) { return object->Name; }),
      1);
}

TEST_F(ScreensTest, QueuedPopupsWaitForEachOtherInGameTime) {
  std::vector<double> opened;
  auto open = [&] {
    opened.push_back(GameClock.now);
    Ui().InstantiatePopup("ComingSoonPopup");
  };
  double start = GameClock.now;
  Ui().AddPopupOpenerToQueue(open);
  Ui().AddPopupOpenerToQueue([] { throw std::runtime_error("no such reward"); });
  Ui().AddPopupOpenerToQueue(open);
  Run(3);
  ASSERT_EQ(opened.size(), 1u);
  EXPECT_NEAR(opened[0] - start, 0.75, 0.05);
  Ui().PopupCanvas()->Children().front()->SetActive(false);  // by somebody who doesn't know of the queue
  double closed = GameClock.now;
  Run(3);
  ASSERT_EQ(opened.size(), 2u);
  EXPECT_NEAR(opened[1] - closed, 1.5, 0.05);  // the one that failed had its pause, too
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(ScreensTest, TheStrictestWishOfAllHoldersIsWhatTheInterfaceHears) {
  using enum UiInputsState;
  auto heard = [] { return Ui().CurrentUiInputsState; };
  auto dialog = std::make_unique<InputsHold>(Tutorial);
  {
    InputsHold door(NoInputs);
    EXPECT_EQ(heard(), NoInputs);
    dialog->Set(NoInputs);
    dialog->Set(Tutorial);
    EXPECT_EQ(heard(), NoInputs);
  }
  EXPECT_EQ(heard(), Tutorial);
  dialog.reset();
  EXPECT_EQ(heard(), Base);
}

// A message from outside, in each moment in which nobody could answer it.
TEST_F(ScreensTest, WhatNobodyAskedForWaitsUntilThePlayerHasHisHandsFree) {
  auto comes = [this] {
    Ui().AddPopupOpenerToQueue([] { Ui().OpenSimplePopup("The store has said no."); });
    Run(2);
    return Screen() == "SimplePopup";
  };
  auto close = [this] {
    Run(0.7);
    Press(Escape());
    Run(1);
  };
  {
    InputsHold cutscene(UiInputsState::NoInputs);
    EXPECT_FALSE(comes());
  }
  Run(1);
  EXPECT_EQ(Screen(), "SimplePopup");
  close();
  Press(Escape());
  EXPECT_FALSE(comes()) << "he reads a menu";
  Press(Escape());
  Run(2);
  EXPECT_EQ(Screen(), "SimplePopup");
  close();

  CurrentPlayerFighter()->SetIsDead(true);
  EXPECT_FALSE(comes());
  Ui().ForgetPopups();
  CurrentPlayerFighter()->SetIsDead(false);
  Run(2);
  EXPECT_EQ(Screen(), "Hud") << "it belonged to another save";
  EXPECT_FALSE(TimeStands());
}

// One scene makes way for the next, and whoever can't see where he is presses on.
TEST_F(ScreensTest, NobodyHearsOrOpensAnythingInTheDark) {
  Ui().ToggleBlackOverlay(true, false);
  Press(Escape());
  Ui().OpenLateAnswer([] { Ui().OpenSimplePopup("The store has said no."); });
  Run(2);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_FALSE(TimeStands());
  Ui().ToggleBlackOverlay(false, false);
  Run(1);
  EXPECT_EQ(Screen(), "SimplePopup");
}

TEST_F(ScreensTest, NoPopupHoldsTheWayThroughTheDark) {
  Ui().OpenSimplePopup("The store has said no.");
  Ui().ToggleBlackOverlay(true, true);
  Run(1);
  EXPECT_FALSE(TimeStands());
}

TEST_F(ScreensTest, AViewThatIsDoneGoesAloneAlsoBelowAnother) {
  auto& views = *Ui().CurrentSceneController();
  auto& done = Ui().GetSceneView(LuiViewType::PassiveLoot);
  int told = 0;
  Ui().ShowSceneView(LuiViewType::PassiveLoot, [&] { ++told; });
  Ui().ShowSceneView(LuiViewType::Status);
  done.Close();
  EXPECT_EQ(Screen(), "Status");
  EXPECT_FALSE(views.IsOpen(done));
  EXPECT_EQ(told, 1);
  done.Close();
  Ui().ShowSceneView(LuiViewType::Status);  // it is there already
  Press(Escape());
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(told, 1);
}

TEST_F(ScreensTest, GainsFlyToTheirNumberWhichCountsThem) {
  auto& object = Show(R"({"components": [{"type": "LayoutRect"}, {"type": "Label"}], "children": [
    {"name": "coin", "scale": 0, "components": [{"type": "LayoutRect", "Position": [-200, 0]}, {"type": "Image"}, {"type": "UiParticle", "_image": "coin"}]}]})");
  Ref<SceneObject> coin = object.ChildAt("coin");
  coin->Find<UiParticle>()->Initialize(nullptr, object.Position(), 0.5f);
  FxManager::AnimateTextValue(*object.Find<Label>(), 10, 25, 0.5f, true, "+", " gold");
  Run(0.3);
  EXPECT_EQ(coin->LocalScale(), Vec2(1, 1));
  EXPECT_NE(object.Find<Label>()->Text, "+25 gold");
  Run(0.25);
  EXPECT_LT(Distance(coin->Position(), object.Position()), 1);
  EXPECT_EQ(object.Find<Label>()->Text, "+25 gold");
  Run(0.3);
  EXPECT_FALSE(coin);
  EXPECT_TRUE(errors.empty());
}

// Views by a letter for how they are displayed: the default one, Stacked, Additive or sIngle.
class ViewsTest : public ScreensTest {
 protected:
  ViewsTest() {
    auto& root = Show(R"({"name": "root", "components": [{"type": "LayoutRect", "Anchor": "Fill"},
        {"type": "LuiViewsController", "_controllerType": "Sub", "_defaultView": "default",
         "_sceneViews": ["default", "A", "B", "C", "S", "I"]}],
      "children": [
        {"name": "default", "components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "Classes", "_instant": true}]},
        {"name": "A", "components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "Affixes", "_displayType": "Additive", "_instant": true, "_pausesTime": true}]},
        {"name": "B", "components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "Pets", "_displayType": "Additive", "_instant": true, "_pausesTime": true}]},
        {"name": "C", "components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "Credits", "_displayType": "Stacked", "_instant": true}]},
        {"name": "S", "components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "Explorer", "_displayType": "Stacked", "_instant": true}]},
        {"name": "I", "components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "Inventory", "_displayType": "Single", "_instant": true}]}]})");
    views = root.Find<LuiViewsController>();
  }
  std::string Seen() const {
    std::string names;
    for (auto& view : views->Owner().Children())
      if (view->IsActive()) names += view->Name;
    return names;
  }
  LuiViewsController* views = nullptr;
};

TEST_F(ViewsTest, ViewsHideAndShowWhatLiesBelowThem) {
  using enum LuiViewType;
  EXPECT_EQ(Seen(), "default");
  std::string closed;
  auto note = [&](const char* name) { return [&closed, name] { closed += name; }; };
  views->ShowView(Credits, note("C"));
  views->ShowView(Affixes, note("A"));
  views->ShowView(Pets, note("B"));
  EXPECT_EQ(Seen(), "ABC");
  EXPECT_TRUE(TimeStands());
  views->ShowView(Explorer);
  EXPECT_EQ(Seen(), "S");
  EXPECT_TRUE(TimeStands());  // hidden ones are still open
  views->CloseCurrentViews(1);
  EXPECT_EQ(Seen(), "ABC");
  views->ShowView(Inventory);
  EXPECT_EQ(Seen(), "I");
  EXPECT_EQ(closed, "BAC");
  EXPECT_FALSE(TimeStands());
  views->CloseCurrentViews(5);
  EXPECT_EQ(Seen(), "default");
  views->CloseCurrentViews(1);  // nothing lies below the default view
  EXPECT_EQ(Seen(), "default");
  EXPECT_THROW(views->ShowView(Revive), ArgumentInvalid);
}

TEST_F(ViewsTest, WhatWaitsForAViewMayOpenTheNext) {
  using enum LuiViewType;
  int choices = 3;
  std::function<void()> choose = [&] {
    if (choices-- > 0) views->ShowView(Affixes, choose);
  };
  choose();
  Press(Escape());
  EXPECT_EQ(Screen(), "Affixes");
  EXPECT_EQ(Seen(), "defaultA");
  views->CloseAllViews();
  EXPECT_EQ(Screen(), "Affixes");
  Ui().RegisterCloseScreenAdditionalBehaviour(views->CurrentView(),
                                              {&listener, [] { throw std::runtime_error("no such room"); }});
  Press(Escape());
  EXPECT_EQ(Seen(), "default");
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(ViewsTest, ADestroyedViewIsClosed) {
  views->ShowView(LuiViewType::Explorer);
  views->ShowView(LuiViewType::Affixes);
  EXPECT_TRUE(TimeStands());
  Destroy(views->CurrentView().Owner());
  Run(0.02);
  EXPECT_FALSE(TimeStands());
  Press(Escape());
  EXPECT_EQ(Seen(), "default");
}

TEST_F(ViewsTest, BackClosesAViewThroughItsOwnController) {
  views->ShowView(LuiViewType::Explorer);
  Press(Escape());
  EXPECT_EQ(Seen(), "default");
  views->ShowView(LuiViewType::Explorer);
  views->Owner().SetActive(false);  // its screen is left
  EXPECT_EQ(StateReport::Of("screens")["back"], Json({"hud"}));
  views->Owner().SetActive(true);
  EXPECT_EQ(Screen(), "Explorer");
}

// A menu that was opened on the run begins where it should, and keeps the focus from what fades in below it.
TEST_F(ScreensTest, OnlyTheTopScreenIsUsed) {
  PlugGamepad();
  Control stick = Control::Named("Gamepad/LeftStick");
  Input::Current().Set(stick, {1, 0});
  Run(0.5);
  Press(Control::Named("Gamepad/Start"));
  Run(0.1);
  Ui().OpenYesNoPopup("Sure?", {}, {});
  Run(0.7);
  EXPECT_EQ(Selected(), "no");
  Press(Control::Named("Gamepad/East"));
  Run(0.7);
  EXPECT_EQ(Selected(), "continue");
  Input::Current().Set(stick, {0, -1});
  Run(0.02);
  EXPECT_EQ(Selected(), "settings");
}

TEST_F(ScreensTest, APopupStaysUsableWhenAViewOpensBelowIt) {
  Press(Escape());
  Ui().OpenSimplePopup("Look!");
  Ui().CurrentSceneController()->CloseAllViews();
  Ui().ShowSceneView(LuiViewType::Settings);
  Run(0.7);
  EXPECT_EQ(Screen(), "SimplePopup");
  EXPECT_EQ(StateReport::Of("element", Selected())["usable"], true);
  Press(Escape());
  EXPECT_EQ(Screen(), "Settings");
  EXPECT_EQ(StateReport::Of("element", Selected())["usable"], true);
}

TEST_F(ViewsTest, APopupLiesOverAPanelAndItsWholeScreen) {
  auto& button = Show(R"({"components": [{"type": "LayoutRect"}, {"type": "Button"}]})");
  EXPECT_TRUE(button.Find<Selectable>()->IsUsable());  // beside the panel
  Ui().OpenSimplePopup("Look!");
  EXPECT_FALSE(button.Find<Selectable>()->IsUsable());
  Run(0.7);
  Press(Escape());
  EXPECT_TRUE(button.Find<Selectable>()->IsUsable());
}

TEST_F(ScreensTest, WhatIsChosenOnAGamepadHoldsAndIsSeen) {
  PlugGamepad();
  Press(GamepadControl::Start);
  Run(0.4);
  Press(GamepadControl::DpadDown);
  Press(GamepadControl::South);
  Run(0.4);
  ASSERT_EQ(Screen(), "Settings");
  Press(GamepadControl::DpadDown);
  Press(GamepadControl::DpadDown);
  Press(GamepadControl::South);
  Run(0.4);  // time stands, and yet the knob slides
  EXPECT_FALSE(Managers::Settings->GetVibrationStatus());
  EXPECT_LT(StateReport::Of("element", "vibration/switch/knob")["position"][0],
            StateReport::Of("element", "vibration/switch")["position"][0]);

  Press(GamepadControl::DpadUp);
  Press(GamepadControl::South);
  Press(GamepadControl::East);  // only the list
  EXPECT_EQ(Screen(), "Settings");
  Press(GamepadControl::South);
  Press(GamepadControl::DpadDown);
  Press(GamepadControl::South);
  EXPECT_EQ(LanguageTable::Current().Selected(), "ru");
  Press(GamepadControl::East);
  EXPECT_EQ(Selected(), "settings");
}

TEST_F(ScreensTest, TabsTellWhatChangesThem) {
  PlugGamepad();
  Ui().ShowSceneView(LuiViewType::Settings);
  Run(0.4);
  auto& tabs = *Ui().GetSceneView(LuiViewType::Settings).Owner().ChildAt("panel/tabs");
  auto signs = [&] {
    std::string shown;
    for (const char* sign : {"previous", "previousKey", "nextKey", "next"})
      if (tabs.ChildAt(sign)->IsActive()) shown += std::string(sign) + " ";
    return shown;
  };
  Press(Control::Named("Keyboard/E"));
  EXPECT_EQ(signs(), "previousKey nextKey ");
  Press(GamepadControl::RightShoulder);
  EXPECT_EQ(signs(), "previous next ");
  Tap("sound");
  EXPECT_EQ(signs(), "");
}

TEST_F(ScreensTest, NobodyLeavesWhatIsStillUnderWay) {
  Ui().OpenSimplePopup("");
  Run(1);
  {
    InputsHold ad(UiInputsState::NoInputs);
    Press(Escape());
    Run(1);
    EXPECT_TRUE(Ui().IsPopupOpen());
  }
  Press(Escape());
  Run(1);
  EXPECT_FALSE(Ui().IsPopupOpen());
}

TEST_F(ScreensTest, ShowsTheGalleryWithoutAComplaint) {
  World::Current().LoadScene("Gallery");
  Run(0.1);
  EXPECT_GT(engine::Ui::Current().Selectables().size(), 20u);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// The question may open in the middle of a fight.
TEST_F(ScreensTest, NobodyGivesUpASaveByGoingOnWithWhatHeDid) {
  PlugGamepad();
  for (auto hands : {std::vector{"Keyboard/Space"},
                     {"Keyboard/D", "Keyboard/Space"},
                     {"Gamepad/DpadRight", "Gamepad/South"},
                     {}}) {
    int answers = 0;
    auto answer = [&] { ++answers; };
    auto popup = SaveConflictPopup::Open(Duration::OfHours(1), Duration::OfHours(2), answer, answer);
    auto goOn = [&] {
      for (const char* control : hands) Press(Control::Named(control));
      if (hands.empty()) Tap(*popup->Owner().ChildAt("buttons/remote"));
      Run(1.1);
    };
    for (int blow = 0; blow < 10; ++blow) goOn();
    EXPECT_EQ(answers, 0);
    Run(1);
    goOn();
    bool chooses = hands.size() != 1;  // a blow alone is no choice
    EXPECT_EQ(answers, chooses);
    Ui().CloseAllPopups();
    Run(0.5);
  }
}

}  // namespace
}  // namespace game
