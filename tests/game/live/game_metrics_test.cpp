// Who hears of progress, when, and what happens when one of them fails.
#include "game/live/game_metrics.h"

#include <fmt/format.h>

#include "engine/errors.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_components_config.h"
#include "game/run/run_setup.h"
#include "tests/game/core/game_fixture.h"
#include "tests/game/run/test_run.h"

namespace game {
namespace {

using namespace engine;

class GameMetricsTest : public GameTest {
 protected:
  struct Holder : Object {
    Holder(std::string& log, std::string name) : log(log), name(std::move(name)) {}
    std::string &log, name;
    std::function<void()> also;
    void Hear(GameMetricType, const AGameMetricSpecifications& progress, const GameMetricContext*) {
      log += name + std::to_string(progress.ProgressValue) + " ";
      if (auto once = std::exchange(also, nullptr)) once();
    }
  };
  void Tell(int progress) {
    metrics.HandleEvent(GameMetricType::LevelUpGear, LevelUpGearGameMetricSpecifications(progress));
  }
  std::string Heard() { return std::exchange(log, ""); }

  GameMetricsManager& metrics = Add<GameMetricsManager>();
  std::string log;
  Holder a{log, "a"}, b{log, "b"};
};

TEST_F(GameMetricsTest, EverybodyHearsOfEverythingInTheOrderOfTheirComing) {
  metrics.RegisterMetricEventHandler({&a, &Holder::Hear});
  metrics.RegisterMetricEventHandler({&b, &Holder::Hear});
  a.also = [&] { Tell(2); };  // as a reward does that is claimed at once
  Tell(1);
  EXPECT_EQ(Heard(), "a1 a2 b2 b1 ");

  a.also = [] { throw OperationInvalid("a mission failed"); };
  Tell(3);
  EXPECT_EQ(Heard(), "a3 b3 ");
  EXPECT_EQ(Logged("a mission failed"), 1);
}

TEST_F(GameMetricsTest, ComingAndGoingCountsFromTheNextEventOn) {
  metrics.RegisterMetricEventHandler({&a, &Holder::Hear});
  metrics.RegisterMetricEventHandler({&a, &Holder::Hear});
  metrics.UnregisterMetricEventHandler({&b, &Holder::Hear});
  Tell(1);
  EXPECT_EQ(Heard(), "a1 a1 ");
  metrics.UnregisterMetricEventHandler({&a, &Holder::Hear});
  a.also = [&] { metrics.RegisterMetricEventHandler({&b, &Holder::Hear}); };
  Tell(2);
  EXPECT_EQ(Heard(), "a2 ");
  {
    Holder passing{log, "c"};
    metrics.RegisterMetricEventHandler({&passing, &Holder::Hear});
    Tell(3);
    EXPECT_EQ(Heard(), "a3 b3 c3 ");
  }
  Tell(4);
  EXPECT_EQ(Heard(), "a4 b4 ");
}

// Until the player has left it, a run tells where something happened.
TEST_F(GameMetricsTest, ARunStandsBesideWhatHappensInIt) {
  Add<ProgressionManager>();
  assets.AddJson(
      "runs",
      R"({"Errand": {"type": "RunSpecificConfig", "_gameMode": "Event"}, "Nowhere": {"type": "RunBlueprintConfig"}, "SchoolsConfig": {"type": "SchoolsConfig"}})");
  std::string contexts;
  metrics.RegisterMetricEventHandler(
      {&a, [&](GameMetricType, auto&, const GameMetricContext* context) {
         contexts += context ? fmt::format("{}/{} ", NameOf(context->GameMode), context->Seed) : "none ";
       }});
  TestRun run;
  run.RunSetup =
      std::make_shared<RunSetupController>(RunComponentsConfig(assets.Load<RunBlueprintConfig>("Nowhere"),
                                                               assets.Load<RunSpecificConfig>("Errand"), {}),
                                           std::vector<RunModifierType>(), nullptr);
  run.RunSetup->Seed = 7;
  for (auto state : {CurrentRunState::None, CurrentRunState::InRun, CurrentRunState::Victory}) {
    run.State = state;
    Tell(1);
  }
  GameMetricContext own;
  own.Seed = 8;
  metrics.HandleEvent(GameMetricType::Revive, ReviveGameMetricSpecifications(), &own);
  EXPECT_EQ(contexts, "none Event/7 Event/7 Story/8 ");
}

}  // namespace
}  // namespace game
