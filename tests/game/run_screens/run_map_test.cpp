// Between two places the map is left as soon as the marker is on its way, whatever one plays with.
#include "engine/world.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

using RunMapTest = RoomTest;

TEST_F(RunMapTest, KeysLeaveItOnceItCanBeLeft) {
  auto& assets = Assets::Current();
  RunComponentsConfig components(assets.Load<RunBlueprintConfig>("OneArea"),
                                 assets.Load<RunSpecificConfig>("Chapter1Run"),
                                 assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
  ASSERT_TRUE(Managers::Run->StartRun(components, {.Seed = 7, .SkipEnterPortalCutscene = true}));
  auto scene = [] { return World::Current().CurrentScene(); };
  while (scene() != "RunProgressionScreen") Run(0.1);
  auto submit = Control::Named("Keyboard/Return");
  Press(submit);
  Run(1);
  ASSERT_EQ(scene(), "RunProgressionScreen");
  Run(1.5);
  Press(submit);
  Run(1);
  EXPECT_EQ(scene(), "Run");
  EXPECT_EQ(errors, std::vector<std::string>());
}

}  // namespace
}  // namespace game
