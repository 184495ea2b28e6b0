// From what devices say to what actions tell: nothing that is held may stick, and no short tap may be lost.
#include "engine/input/input.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "engine/drawing/screen.h"
#include "engine/template.h"
#include "engine/world.h"

using namespace engine;

namespace {

constexpr auto Content = R"({
  "InputActions": {"type": "InputActionMaps", "Maps": ["Character", "Menu"]},
  "Character": {"type": "InputActionMap", "Actions": ["Move", "Cast"]},
  "Menu": {"type": "InputActionMap", "Actions": ["Submit", "Scroll"]},
  "Move": {"type": "InputAction", "Kind": "Vector", "Bindings": [
    {"Path": "Gamepad/LeftStick"},
    {"Up": "Keyboard/W", "Down": "Keyboard/S", "Left": "Keyboard/A", "Right": "Keyboard/D"}]},
  "Cast": {"type": "InputAction", "Bindings": [{"Path": "Gamepad/South"}, {"Path": "Keyboard/Space"}]},
  "Submit": {"type": "InputAction", "Bindings": [{"Path": "Gamepad/East"}, {"Path": "Keyboard/Space"}]},
  "Scroll": {"type": "InputAction", "Kind": "Axis", "Bindings": [{"Path": "Gamepad/RightStickY"}]}
})";

const Control W = Control::Named("Keyboard/W"), D = Control::Named("Keyboard/D"),
              Space = Control::Named("Keyboard/Space");

struct Listener : Object {
  void Hear(const InputContext& context) {
    Vec2 value = context.Action.Vector();
    Heard += fmt::format("{} {} {:.2g},{:.2g}; ", context.Action.AssetName(), NameOf(context.Phase), value.x,
                         value.y);
    if (OnHeard) OnHeard(context);
  }
  std::string Take() { return std::exchange(Heard, ""); }
  std::string Heard;
  std::function<void(const InputContext&)> OnHeard;
};

class InputTest : public testing::Test {
 protected:
  InputTest() {
    assets.AddJson("input.json", Content);
    input.emplace(choices);
    for (auto* name : {"Move", "Cast", "Submit", "Scroll"})
      Action(name).Changed += {&listener, &Listener::Hear};
  }
  ~InputTest() override { std::filesystem::remove(choices); }

  InputAction& Action(const char* name) { return *assets.Load<InputAction>(name); }
  InputActionMap& Map(const char* name) { return *assets.Load<InputActionMap>(name); }
  std::string Frame() {
    world.Frame(0.02);
    return listener.Take();
  }
  std::string Touches() {
    std::string text;
    for (auto& touch : input->Touches()) text += fmt::format("{} {}; ", touch.Id, NameOf(touch.Phase));
    return text;
  }

  std::filesystem::path choices =
      std::filesystem::temp_directory_path() / fmt::format("controls-{}.json", getpid());
  Assets assets;
  World world;
  Listener listener;
  std::optional<Input> input;
};

TEST_F(InputTest, ActionsTellStartedPerformedAndCanceled) {
  input->Set(W, {1, 0});
  EXPECT_EQ(listener.Take(), "");  // not before the frame
  EXPECT_EQ(Frame(), "Move Started 0,1; Move Performed 0,1; ");
  input->Set(D, {1, 0});
  EXPECT_EQ(Frame(), "Move Performed 0.71,0.71; ");
  EXPECT_EQ(Frame(), "");
  input->Set(W, {});
  input->Set(D, {});
  EXPECT_EQ(Frame(), "Move Performed 1,0; Move Canceled 0,0; ");

  input->Set(Space, {1, 0});  // down and up between two frames
  input->Set(Space, {});
  EXPECT_EQ(Frame(),
            "Cast Started 1,0; Cast Performed 1,0; Submit Started 1,0; Submit Performed 1,0; "
            "Cast Canceled 0,0; Submit Canceled 0,0; ");
  EXPECT_TRUE(input->WasPressed(Space));
  EXPECT_FALSE(input->IsHeld(Space));
  Frame();
  EXPECT_FALSE(input->WasPressed(Space));
}

TEST_F(InputTest, SticksAreWholeDirectionsAndTriggersDoNotFlutter) {
  input->ConnectGamepad({});
  input->Set(GamepadControl::LeftStick, {0.1f, 0.05f});  // worn out, not moved
  EXPECT_EQ(Frame(), "");
  input->Set(GamepadControl::LeftStick, {1, 0});
  EXPECT_EQ(Frame(), "Move Started 1,0; Move Performed 1,0; ");
  input->Set(GamepadControl::LeftStick, {0, -1});
  EXPECT_EQ(Frame(), "Move Performed 0,-1; ");
  input->DisconnectGamepad(0);
  EXPECT_EQ(listener.Take(), "Move Canceled 0,0; ");

  input->ConnectGamepad({});
  input->Choose(Action("Cast"), 0, GamepadControl::RightTrigger);
  for (float pull : {0.6f, 0.45f, 0.55f, 0.2f}) input->Set(GamepadControl::RightTrigger, {pull, 0});
  EXPECT_EQ(Frame(), "Cast Started 1,0; Cast Performed 1,0; Cast Canceled 0,0; ");
}

TEST_F(InputTest, LosingTheFocusLetsGoOfEverything) {
  input->Set(W, {1, 0});
  input->SetTouch(7, TouchPhase::Began, {10, 10});
  Frame();
  input->Set(Space, {1, 0});
  world.FocusLost.Invoke();
  EXPECT_EQ(listener.Take(), "Move Canceled 0,0; ");
  EXPECT_EQ(Frame(), "");
  EXPECT_EQ(Touches(), "1 Canceled; ");
  input->SetTouch(7, TouchPhase::Moved, {20, 10});
  Frame();
  EXPECT_EQ(Touches(), "");
}

TEST_F(InputTest, AMapThatIsSwitchedOnHearsOnlyNewPresses) {
  input->Set(W, {1, 0});
  input->Set(Space, {1, 0});
  Frame();
  Map("Character").SetEnabled(false);
  EXPECT_EQ(listener.Take(), "Move Canceled 0,0; Cast Canceled 0,0; ");
  Map("Character").SetEnabled(true);  // but whoever holds a direction walks on
  EXPECT_EQ(listener.Take(), "Move Started 0,1; Move Performed 0,1; ");
  input->Set(Space, {});
  input->Set(Space, {1, 0});
  EXPECT_EQ(Frame(),
            "Submit Canceled 0,0; Cast Started 1,0; Cast Performed 1,0; Submit Started 1,0; Submit Performed "
            "1,0; ");

  Map("Character").SetEnabled(false);
  Map("Character").SetEnabled(true);
  input->Set(W, {});
  input->Set(Space, {});
  Frame();
  listener.OnHeard = [&](const InputContext& context) {  // a press that opens a menu
    if (context.Phase == InputPhase::Started) Map("Character").SetEnabled(false);
    if (context.Phase == InputPhase::Canceled) throw std::runtime_error("and an error there stays there");
  };
  input->Set(Space, {1, 0});
  EXPECT_EQ(Frame(), "Cast Started 1,0; Cast Canceled 0,0; Submit Started 1,0; Submit Performed 1,0; ");
}

TEST_F(InputTest, ThePlayersOwnBindingsReplaceTheAuthoredAndLast) {
  input->ConnectGamepad({});
  bool isDone = false;
  input->Rebind(Action("Cast"), 0, {GamepadControl::West, GamepadControl::East},
                {&listener, [&] { isDone = true; }});
  input->Set(GamepadControl::North, {1, 0});  // not allowed
  Frame();
  EXPECT_FALSE(isDone);
  input->Set(GamepadControl::East, {1, 0});  // which is Submit's too
  EXPECT_EQ(Frame(), "");
  EXPECT_TRUE(isDone);
  input->Set(GamepadControl::East, {});
  input->Set(GamepadControl::East, {1, 0});
  EXPECT_EQ(Frame(), "Cast Started 1,0; Cast Performed 1,0; Submit Started 1,0; Submit Performed 1,0; ");
  EXPECT_EQ(Action("Cast").Bindings[0].EffectivePath().Path(), "Gamepad/East");

  Action("Cast").Bindings[0].Chosen = {};
  input.reset();
  input.emplace(choices);
  EXPECT_EQ(Action("Cast").Bindings[0].EffectivePath(), GamepadControl::East);
  input->Choose(Action("Cast"), 0, {});
  EXPECT_EQ(Action("Cast").Bindings[0].EffectivePath(), GamepadControl::South);

  std::ofstream(choices) << R"({"Cast": ["Gamepad/Nose"]})";
  input.reset();
  input.emplace(choices);
  EXPECT_EQ(Action("Cast").Bindings[0].EffectivePath(), GamepadControl::South);
}

TEST_F(InputTest, AShortTapIsSeenToBeginAndToEnd) {
  input->SetTouch(1, TouchPhase::Began, {10, 10});
  input->SetTouch(1, TouchPhase::Ended, {10, 10});
  input->SetTouch(1, TouchPhase::Began, {30, 10});  // the same finger is another touch
  std::vector<std::string> seen;
  for (int i = 0; i < 4; ++i) {
    Frame();
    seen.push_back(Touches());
  }
  EXPECT_EQ(seen, (std::vector<std::string>{"1 Began; 2 Began; ", "1 Ended; 2 Stationary; ", "2 Stationary; ",
                                            "2 Stationary; "}));
}

TEST_F(InputTest, TheSchemeFollowsTheHands) {
  std::string schemes;
  input->SchemeChanged += {&listener, [&](const std::string& scheme) { schemes += scheme + "; "; }};
  input->ConnectGamepad({});
  input->Set(GamepadControl::LeftStick, {0.2f, 0});  // drifts
  Frame();
  input->Set(GamepadControl::South, {1, 0});
  Frame();
  input->SetTouch(1, TouchPhase::Began, {});
  input->Set(W, {1, 0});
  Frame();
  EXPECT_EQ(schemes, "Gamepad; Touch; Keyboard&Mouse; ");
}

// The whole way from a driver's report, with a gamepad that SDL believes to be real.
TEST_F(InputTest, HearsRealGamepadsAndWindows) {
  Screen screen({.HasWindow = false, .Width = 200, .Height = 100, .Title = ""});
  input->ListenToDevices();
  auto pump = [&] {
    SDL_Event event;
    while (SDL_PollEvent(&event)) input->Handle(event);
    return Frame();
  };
  uint16_t felt = 0;
  SDL_VirtualJoystickDesc gamepad{};
  gamepad.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
  gamepad.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
  gamepad.naxes = SDL_CONTROLLER_AXIS_MAX;
  gamepad.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
  gamepad.userdata = &felt;
  gamepad.Rumble = [](void* hand, uint16_t force, uint16_t) {
    *static_cast<uint16_t*>(hand) = force;
    return 0;
  };
  int index = SDL_JoystickAttachVirtualEx(&gamepad);
  ASSERT_GE(index, 0) << SDL_GetError();
  auto* joystick = SDL_JoystickOpen(index);
  pump();
  ASSERT_EQ(input->Devices().back().Class, DeviceClass::Gamepad);

  SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, -32768);
  SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_A, 1);
  EXPECT_EQ(pump(), "Move Started 0,1; Move Performed 0,1; Cast Started 1,0; Cast Performed 1,0; ");
  EXPECT_TRUE(input->Rumble(0.5f, 0.1f));
  EXPECT_EQ(felt, 0xffff / 2);

  SDL_Event focus{.type = SDL_WINDOWEVENT};
  focus.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  input->Handle(focus);
  world.FocusLost.Invoke();
  listener.Take();
  SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_A, 0);
  SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_B, 1);
  EXPECT_EQ(pump(), "");
  focus.window.event = SDL_WINDOWEVENT_FOCUS_GAINED;
  input->Handle(focus);
  EXPECT_EQ(pump(), "Submit Started 1,0; Submit Performed 1,0; Move Started 0,1; Move Performed 0,1; ");

  SDL_Event finger{.type = SDL_FINGERDOWN};
  finger.tfinger.x = 0.5f;
  finger.tfinger.y = 0.25f;
  input->Handle(finger);
  pump();
  EXPECT_EQ(input->Touches()[0].Position, (Vec2{100, 75}));

  SDL_JoystickClose(joystick);
  SDL_JoystickDetachVirtual(index);
  pump();
  EXPECT_EQ(input->Devices().size(), 2u);
}

}  // namespace
