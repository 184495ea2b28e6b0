// Buttons, sliders and whatever else the screens are used by.
#include <fmt/format.h>

#include "game/core/settings_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/controls/scheme_followers.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_resource_cost_displayer.h"
#include "game/ui/widgets/lui_slider.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class ButtonsTest : public ScreensTest {
 protected:
  LuiButton& Make(const std::string& fields) {
    auto& object = Show(R"({"template": "MenuButton", "with": [{"type": "LuiButton", )" + fields + "}]}");
    auto& button = *object.Find<LuiButton>();
    auto note = [this](SafeAction<>& event, const char* name) {
      event += {&listener, [this, name] { heard += name; }};
    };
    note(button.OnClick, "click ");
    note(button.OnHoldLongPress, "hold ");
    note(button.OnReleaseLongPress, "end ");
    note(button.OnRelease, "up ");
    return button;
  }
  std::string Heard() { return std::exchange(heard, ""); }
  std::string heard;
};

TEST_F(ButtonsTest, PressesMeanWhatTheButtonIsFor) {
  struct Case {
    const char* mode;
    double seconds;
    const char* heard;
  };
  for (auto [mode, seconds, expected] :
       {Case{"Click", 0, "click "}, Case{"Down", 0.1, "click "}, Case{"None", 0, ""},
        Case{"DownAndUp", 0.1, "click up "}, Case{"ClickAndHold", 0.2, "click "},
        Case{"ClickAndHold", 0.5, "hold end "}}) {
    auto& button = Make("\"_buttonMode\": \"" + std::string(mode) + "\"");
    Hold(button.Owner(), seconds);
    EXPECT_EQ(Heard(), expected) << mode << " " << seconds;
    Destroy(button.Owner());
    Run(0.02);
  }
}

// Whoever hammers means what the button said when he began, but may pay more for the next one.
TEST_F(ButtonsTest, WhatChangesUnderAFingerOrTheFocusWaitsUntilItIsMeant) {
  struct Case {
    const char *text, *currency;  // after the first press
    double pause;                 // until it is heard again
  };
  for (bool hasKeys : {false, true})
    for (auto [text, currency, pause] :
         {Case{"Buy", "Coins", 0.4}, Case{"Use", "Coins", 0.7}, Case{"Buy", "Marrow", 1.6}}) {
      SCOPED_TRACE(fmt::format("{} {} {}", hasKeys, text, currency));
      auto& button = Make("\"_usable\": true");
      button.InitializeContentWithTextAndCurrency("Buy", "Coins", 1, true, true);
      button.OnClick +=
          {&listener, [&] { button.InitializeContentWithTextAndCurrency(text, currency, 2, true, true); }};
      if (hasKeys) button.Button()->Select();
      auto press = [&](double wait) {
        Run(wait);
        hasKeys ? Press(Control::Named("Keyboard/Return")) : Tap(button.Owner());
        return Heard();
      };
      press(0);
      for (int presses = 0; presses < 4; ++presses) EXPECT_EQ(press(0.4), pause > 0.4 ? "" : "click ");
      if (pause > 1) EXPECT_EQ(press(0.7), "");
      EXPECT_EQ(press(pause), "click ");
      Destroy(button.Owner());
      Run(2);
    }
}

TEST_F(ButtonsTest, WhatEndsWhileItIsPressedIsNoClickAndLeavesNoTrace) {
  auto& button = Make(R"("_buttonMode": "ClickAndHold")");
  Touch(TouchPhase::Began, MiddleOf(button.Owner()));
  Run(0.1);
  EXPECT_LT(button.Owner().LocalScale().x, 1);
  button.SetUsable(false);
  Touch(TouchPhase::Ended, MiddleOf(button.Owner()));
  Run(0.5);
  EXPECT_EQ(Heard(), "");
  EXPECT_EQ(button.Owner().LocalScale().x, 1);
}

TEST_F(ButtonsTest, WhatCantBePressedSaysSoUnlessATapHasJustDoneIt) {
  auto& button = Make(R"("_buttonMode": "Click")");
  int refusals = 0;
  Sound::Current().Heard += {&listener, [&](const SoundEvent& sound, std::string_view) {
                               refusals += sound.AssetName() == "SoundRefused";
                             }};
  Hold(button.Owner(), 0);
  EXPECT_EQ(Heard(), "click ");
  button.SetUsable(false);
  Hold(button.Owner(), 0);
  EXPECT_EQ(refusals, 0);
  Run(0.6);
  Hold(button.Owner(), 0);
  EXPECT_EQ(refusals, 1);
  EXPECT_EQ(Heard(), "");
}

TEST_F(ButtonsTest, TrembleIsOneClick) {
  auto& button = Make("\"_triggerAnyButtonEvent\": true");
  int scripts = 0;
  Ui().RegisterScriptEventCallback("AnyButton", [&] { ++scripts; });
  button.OnBaseButtonClick();
  Run(0.05);
  button.OnBaseButtonClick();
  Run(0.15);
  button.OnBaseButtonClick();
  EXPECT_EQ(Heard(), "click click ");
  EXPECT_EQ(scripts, 2);
}

TEST_F(ButtonsTest, IdsFollowTheirButton) {
  auto& first = Make(R"("_buttonId": "cell0")");
  auto& second = Make(R"("_buttonId": "cell1")");
  first.InitializeId("cell1");  // both were used again
  second.InitializeId("cell0");
  EXPECT_EQ(Ui().ButtonOf("cell1"), &first);
  EXPECT_EQ(Ui().ButtonOf("cell0"), &second);
  Destroy(first.Owner());
  Run(0.02);
  EXPECT_EQ(Ui().ButtonOf("cell1"), nullptr);
}

TEST_F(ButtonsTest, APriceIsRedUntilItCanBePaid) {
  auto& purse = *Managers::Progression->Inventory;
  purse.UpdateItemAmount("Coins", 50, false);
  auto& button = Make("\"_buttonId\": \"buy\"");
  button.InitializeContentWithCurrency("Coins", 100, true, false);
  auto* shade = button.Owner().ChildAt("shade");
  EXPECT_FALSE(button.Interactable());
  EXPECT_FALSE(shade->IsActive());  // the price tells it

  auto& price = Show(
      R"({"components": [{"type": "LayoutRect"}, {"type": "LuiResourceCostDisplayer", "_icon": "icon", "_currentAmount": "owned", "_cost": "cost"}],
    "children": [{"name": "icon", "components": [{"type": "LayoutRect"}, {"type": "Image"}]},
                 {"name": "owned", "components": [{"type": "LayoutRect"}, {"type": "Label"}]},
                 {"name": "cost", "components": [{"type": "LayoutRect"}, {"type": "Label"}]}]})");
  price.Find<LuiResourceCostDisplayer>()->Initialize(FindItemConfig("Coins"), 100);
  auto* owned = price.ChildAt("owned")->Find<Label>();
  Color red = owned->Color;
  EXPECT_EQ(owned->Text, "50");

  purse.UpdateItemAmount("Coins", 50, false);
  EXPECT_TRUE(button.Interactable());
  EXPECT_EQ(owned->Text, "100");
  EXPECT_NE(owned->Color, red);
  button.SetUsable(false);
  EXPECT_TRUE(shade->IsActive());
}

TEST_F(ScreensTest, AHeldGamepadButtonMovesASliderEverFaster) {
  PlugGamepad();
  auto& object = Show(R"({"template": "SliderBar", "components": [
    {"type": "LuiSlider", "_slider": ".", "_increase": {"Action": "NextTab"}, "_decrease": {"Action": "PreviousTab"}}]})");
  auto& slider = *object.Find<LuiSlider>();
  slider.Initialize(0, 100, "", "", 0);
  auto& input = Input::Current();
  input.Set(GamepadControl::RightShoulder, {1, 0});
  std::vector<int> values;
  for (double seconds : {0.1, 0.6, 1.3, 1.}) {
    Run(seconds);
    values.push_back(slider.ValueToInt());
  }
  EXPECT_EQ(values[0], 1);
  EXPECT_NEAR(values[1], 4, 1);  // by one, ten times a second
  EXPECT_GT(values[2] - values[1], 25);
  EXPECT_GT(values[3] - values[2], 55);
  input.Set(GamepadControl::RightShoulder, {});
  Run(0.02);

  slider.SetValue(50);
  input.Set(GamepadControl::LeftShoulder, {1, 0});
  Run(0.1);
  Ui().InstantiatePopup("SimplePopup");  // another screen has the gamepad now
  Run(1);
  EXPECT_EQ(slider.ValueToInt(), 49);
}

// Rebinding.

TEST_F(ScreensTest, AControlThatIsTakenIsExchanged) {
  PlugGamepad();
  auto previous = Assets::Current().Load<InputAction>("PreviousTab");
  auto next = Assets::Current().Load<InputAction>("NextTab");
  Managers::Settings->ValidGamepadBindings = {"Gamepad/LeftShoulder", "Gamepad/RightShoulder",
                                              "Gamepad/North"};
  Managers::Settings->RebindableGamepadActions = {previous, next};
  auto& button =
      Show(R"({"template": "MenuIconButton", "with": [{"type": "LuiButton", "_onClick": ["RebindButton"]}],
    "components": [{"type": "LuiRebindButton", "_action": "NextTab", "_controllerGlyph": "glyph"}]})");
  auto pathOf = [](auto& action) { return action->Bindings[0].EffectivePath().Path(); };

  Tap(button);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  Press(GamepadControl::LeftShoulder);
  EXPECT_EQ(pathOf(next), "Gamepad/LeftShoulder");
  EXPECT_EQ(pathOf(previous), "Gamepad/RightShoulder");
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);

  auto& input = Input::Current();
  const std::function<void()> waysOut[] = {[&] { Press(Escape()); }, [&] { Tap("hud"); },
                                           [&] { button.SetActive(false), button.SetActive(true); },
                                           [&] { input.DisconnectGamepad(0); }};
  for (auto& leave : waysOut) {
    Run(0.1);
    Tap(button);
    ASSERT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
    leave();
    Run(0.02);
    EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
    EXPECT_EQ(pathOf(next), "Gamepad/LeftShoulder");
  }
  input.Choose(*next, 0, {});
  input.Choose(*previous, 0, {});
}

TEST(Gamepads, AreKnownByTheSurestSign) {
  auto typeOf = [](std::string maker, std::string product, std::vector<std::string> layouts = {}) {
    InputDevice device{.Product = std::move(product),
                       .Maker = std::move(maker),
                       .Layouts = std::move(layouts),
                       .Values = {}};
    return LuiGamepadTypeUtils::GetGamepadType(&device);
  };
  using enum LuiGamepadType;
  EXPECT_EQ(LuiGamepadTypeUtils::GetGamepadType(nullptr), Other);
  EXPECT_EQ(typeOf("", "my xbox pad"), Xbox);
  EXPECT_EQ(typeOf("Sony Interactive", "Wireless Controller"), PlayStation);
  EXPECT_EQ(typeOf("Microsoft", "Steam Deck"), Steam);
  EXPECT_EQ(typeOf("", "Pro Controller", {"XInputController"}), Switch);
  EXPECT_EQ(typeOf("Somebody", "Pad"), Other);
}

}  // namespace
}  // namespace game
