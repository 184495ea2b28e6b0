// Who hears of progress, when, and what happens when one of them fails.
#include "game/live/game_metrics.h"

#include "engine/errors.h"
#include "game/fighters/enemies/enemy_config.h"
#include "tests/game/core/game_fixture.h"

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

}  // namespace
}  // namespace game
