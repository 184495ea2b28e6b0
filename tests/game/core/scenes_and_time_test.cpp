// Services that follow scenes and clocks.
#include <functional>

#include "engine/template.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/core/time/time_scale_manager.h"
#include "game/core/time/timed_events_manager.h"
#include "game/hub/hub_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/time_stop.h"
#include "tests/game/core/game_fixture.h"

using namespace engine;

namespace {

using namespace game;
using Names = std::vector<std::string>;

// One without a hall.
class SomeHub : public HubManager {
 public:
  AUTHORED(Component)
  void OnStarted() override {}
  void PlayEnterPortalCutscene(std::function<void()> onPortalEntered) override { onPortalEntered(); }
};
REGISTER_TYPE(SomeHub);

class Overlay : public GlobalUiManager {
 public:
  AUTHORED(Component)
  Names Toggles;
  void OnCreated() override { Managers::GlobalUi = this; }
  void ToggleBlackOverlay(bool toggle, bool instant) override {
    Toggles.push_back(std::string(toggle ? "on" : "off") + (instant ? " at once" : ""));
  }
};
REGISTER_TYPE(Overlay);

class ScenesTest : public GameTest {
 protected:
  ScenesTest() {
    assets.AddJson("scenes.json", R"({
      "StartScreen": {}, "Run": {},
      "Hub": {"children": [{"name": "hub", "components": [{"type": "SomeHub"}]}]}})");
    world.Frame(0);
    scenes.SceneLoadedCallbacks += {&scenes, [this](const std::string& scene) { Hear("loaded " + scene); }};
    scenes.SceneUnloadedCallbacks +=
        {&scenes, [this](const std::string& scene) { Hear("unloaded " + scene); }};
    scenes.HubUnloadedCallbacks += {&scenes, [this] { Hear("hub left"); }};
  }
  void Hear(const std::string& what) { heard.push_back(what + (Managers::Hub ? ", in the hub" : "")); }
  Names Heard() { return std::exchange(heard, {}); }

  SceneLoadManager& scenes = Add<SceneLoadManager>();
  Overlay& overlay = Add<Overlay>();
  Names heard;
};

TEST_F(ScenesTest, AServiceOfASceneLeavesItsSlotWithIt) {
  scenes.LoadSceneAsync("Hub", false);
  scenes.LoadSceneAsync("Run", false);
  scenes.LoadSceneAsync("Hub", false);  // on its way already
  RunFor(0.3);
  EXPECT_EQ(Heard(), (Names{"loaded Hub, in the hub", "unloaded Hub", "hub left", "loaded Run"}));
  scenes.LoadSceneAsync("Hub", false);
  RunFor(0.1);
  scenes.LoadSceneAsync("Hub", false);
  RunFor(0.1);
  EXPECT_EQ(Heard(), (Names{"unloaded Run", "loaded Hub, in the hub", "unloaded Hub", "hub left",
                            "loaded Hub, in the hub"}));
  EXPECT_TRUE(Managers::SceneLoad && Managers::GlobalUi);
}

TEST_F(ScenesTest, TheOverlayFadesInRealTimeBeforeTheLoadBegins) {
  scenes.LoadSceneAsync("Hub", false);
  RunFor(0.1);
  Heard();
  double begun = 0;
  auto enter = [&] {
    begun = GameClock.realNow;
    Hear("begun");
  };
  scenes.ShowBlackOverlayThenLoadScene("Run", 0.2f, enter);
  scenes.ShowBlackOverlayThenLoadScene("Run", 0.2f, enter);  // pressed twice
  GameClock.scale = 0;
  RunFor(1);
  EXPECT_EQ(overlay.Toggles, Names{});
  GameClock.scale = 1;
  RunFor(0.2);
  EXPECT_EQ(overlay.Toggles, Names{"on"});
  double faded = GameClock.realNow;
  GameClock.scale = 0;
  RunFor(2);
  EXPECT_NEAR(begun - faded, 0.5, 0.11);
  EXPECT_EQ(Heard(), (Names{"begun, in the hub", "unloaded Hub", "hub left", "loaded Run"}));
}

TEST_F(ScenesTest, WhoWantsASceneAtOnceWaitsForNobody) {
  scenes.ShowBlackOverlayThenLoadScene("Run", 100, [&] { Hear("begun"); });
  scenes.LoadSceneAsync("Run", false);
  RunFor(0.2);
  EXPECT_EQ(Heard(), (Names{"begun", "loaded Run"}));
  RunFor(101);
  EXPECT_EQ(Heard(), Names{}) << "the other request is served, too";
}

TEST_F(ScenesTest, ASceneThatCannotBeLoadedLeavesNobodyInTheDark) {
  scenes.LoadSceneAsync("Nowhere", true);
  RunFor(0.3);
  EXPECT_EQ(world.CurrentScene(), "StartScreen");
  EXPECT_EQ(Logged("could not be loaded"), 1);

  Assets empty;  // not even a start screen
  scenes.LoadSceneAsync("Nowhere", true);
  RunFor(0.3);
  EXPECT_EQ(overlay.Toggles.back(), "off at once");
}

TEST_F(GameTest, TheHighestPriorityRulesTheTime) {
  auto& time = Add<TimeScaleManager>();
  int popup = time.AddTimeScaleModification(10, 0);
  int hit = time.AddTimeScaleModification(0, 0.2f);
  EXPECT_EQ(GameClock.scale, 0);
  time.RemoveTimeScaleModification(popup);
  time.RemoveTimeScaleModification(popup);
  EXPECT_EQ(GameClock.scale, 0.2f);
  time.RemoveTimeScaleModification(hit);
  EXPECT_EQ(GameClock.scale, 1);

  auto& other = Add<TimeScaleManager>();
  int first = other.AddTimeScaleModification(-5, 0.5f);
  other.AddTimeScaleModification(-5, 0.1f);
  other.AddTimeScaleModification(-5, 0.3f);
  EXPECT_EQ(GameClock.scale, 0.5f);
  other.RemoveTimeScaleModification(first);
  other.AddTimeScaleModification(-5, 0.7f);  // takes the place that was freed
  EXPECT_EQ(GameClock.scale, 0.7f);
}

TEST_F(GameTest, AScreenThatGoesLetsTheTimeGoOn) {
  Add<TimeScaleManager>();
  {
    TimeStop screen;
    screen.Set(true);
    EXPECT_EQ(GameClock.scale, 0);
  }
  EXPECT_EQ(GameClock.scale, 1);
}

TEST_F(GameTest, TimedEventsFireOnceWhenTheirMomentHasCome) {
  now = DateTime(2024, 5, 8, 3, 59);
  auto& events = Add<TimedEventsManager>();
  EXPECT_FALSE(Managers::TimedEvents);
  Names fired;
  auto at = [&](int hour, const std::string& name, std::function<void()> more = {}) {
    events.RegisterTimedEvent(DateTime(2024, 5, 8, hour, 0), {&events, [&fired, name, more] {
                                                                fired.push_back(name);
                                                                if (more) more();
                                                              }});
  };
  auto& listener = world.Add("listener");
  events.RegisterTimedEvent(DateTime(2024, 5, 8, 4, 0), {&listener, [&] { fired.push_back("too late"); }});
  Destroy(listener);
  RunFor(0.1);
  EXPECT_TRUE(Managers::TimedEvents);
  Names none;
  EXPECT_EQ(fired, none);

  at(9, "noon");
  at(4, "broken", [] { throw std::runtime_error("broken"); });
  std::function<void()> again = [&] { at(4, "again", again); };
  at(4, "morning", again);
  RunFor(0.1);
  EXPECT_EQ(fired, none);
  now = DateTime(2024, 5, 8, 4, 0);
  RunFor(0.3);
  EXPECT_EQ(fired, (Names{"broken", "morning", "again", "again"})) << "once a frame";
}

TEST_F(GameTest, WaitsEndInTheTimeTheyAreMeasuredIn) {
  Names done;
  auto note = [&](const std::string& what) { return [&done, what] { done.push_back(what); }; };
  auto* runner = CoroutineUtils::Instance();
  assets.AddJson("run.json", R"({"Run": {}})");
  bool isOpen = false;
  runner->StartRoutine(CoroutineUtils::DoAfterDelay(note("game time"), 1));
  runner->StartRoutine(CoroutineUtils::DoAfterDelayRealtime(note("real time"), 1));
  runner->StartRoutine(CoroutineUtils::DoAfterCondition(note("open"), [&] { return isOpen; }));
  runner->StartRoutine(CoroutineUtils::DoAfterCondition(note("true"), [] { return true; }));
  runner->StartRoutine(CoroutineUtils::DoNextFrame(note("next frame")));
  runner->StartRoutine(CoroutineUtils::DoAtEndOfFrame(note("end of frame")));
  EXPECT_EQ(done, Names{"true"});
  GameClock.scale = 0;
  world.LoadScene("Run");
  RunFor(2);
  GameClock.scale = 1;
  isOpen = true;
  RunFor(2);
  EXPECT_EQ(done, (Names{"true", "next frame", "end of frame", "real time", "open", "game time"}));

  EXPECT_EQ(CoroutineUtils::Instance(), runner);
  world.Quit();
  EXPECT_EQ(CoroutineUtils::Instance(), nullptr);
}

}  // namespace
