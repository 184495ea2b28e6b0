// From the candle to the first room, as a player goes it.
#include "engine/app/state_report.h"
#include "engine/input/input.h"
#include "game/app/settings_manager.h"
#include "game/core/managers.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::StateReport;
using engine::TouchPhase;

struct StartTest : ServicesTest {
  void StartGame(const std::string& script = "{}") {
    if (app) Quit();
    Start(script, "phone", "");
  }
  static std::string Scene() { return engine::World::Current().CurrentScene(); }
  static bool IsThere(const std::string& element) {
    try {
      return StateReport::Of("element", element).at("usable");
    } catch (const std::invalid_argument&) {
      return false;
    }
  }
  void Touch(engine::Vec2 place) {
    for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
      engine::Input::Current().SetTouch(1, phase, place);
      Run(0.02);
    }
  }
  void Tap(const std::string& element) {
    Run(0.7);  // popups take no answer at once
    auto place = StateReport::Of("element", element).at("position");
    Touch({place[0], place[1]});
  }
  // How long it takes, or more than the limit.
  double Wait(const std::function<bool()>& condition, double limit) {
    double start = engine::GameClock.realNow;
    while (!condition() && engine::GameClock.realNow - start < limit) Run(0.1);
    return engine::GameClock.realNow - start;
  }
  static bool IsAsked() { return Managers::GlobalUi && IsThere("buttons/continue"); }
  static bool CanEnter() { return IsThere("start/enter"); }
  static bool IsInRoom() { return Scene() == "Run"; }
};

TEST_F(StartTest, ANewcomerIsAskedOnceAndLedIntoTheIntroduction) {
  StartGame();
  EXPECT_LT(Wait(IsAsked, 10), 6);
  EXPECT_FALSE(CanEnter());
  Tap("buttons/continue");
  EXPECT_LT(Wait(CanEnter, 10), 3);
  Touch({600, 400});  // anywhere, and twice
  Touch({600, 400});
  EXPECT_LT(Wait(IsInRoom, 10), 6);
  EXPECT_EQ(Managers::Run->RunSetup->SpecificConfig->AssetName(), "IntroductionRun");

  StartGame();
  EXPECT_LT(Wait(CanEnter, 10), 6);
  EXPECT_EQ(errors, 0) << log;
}

TEST_F(StartTest, NoServiceKeepsThePlayerOut) {
  for (const char* script : {R"({"all": "never"})", R"({"all": {"initialize": {"fails": true}}})"}) {
    SCOPED_TRACE(script);
    StartGame(script);
    Wait([] { return IsAsked() || CanEnter(); }, 20);
    if (IsAsked()) Tap("buttons/continue");
    EXPECT_LT(Wait(CanEnter, 30), 29);
  }
}

TEST_F(StartTest, ARunThatWasLeftGoesOnAndABrokenOneIsSetAside) {
  StartGame();
  Wait(IsAsked, 10);
  Tap("buttons/continue");
  Wait(CanEnter, 10);
  Touch({600, 400});
  Wait(IsInRoom, 10);
  Run(2);
  auto room = Scene();

  StartGame();
  Wait(CanEnter, 10);
  Touch({600, 400});
  EXPECT_LT(Wait(IsInRoom, 10), 6);
  EXPECT_EQ(Scene(), room);
  EXPECT_EQ(errors, 0) << log;

  Quit();
  std::ofstream(folder / "phone" / "run.udf", std::ios::trunc) << "nonsense";
  StartGame();
  Wait(CanEnter, 10);
  Touch({600, 400});
  EXPECT_LT(Wait(IsInRoom, 10), 6) << "the introduction begins anew";
}

}  // namespace
}  // namespace game
