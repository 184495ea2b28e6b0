#include "game/core/managers.h"
#include "tests/game/core/game_fixture.h"

namespace {

using namespace engine;
using game::GameTest;
using game::Managers;

TEST_F(GameTest, TheBootSceneBringsEveryServiceThatLasts) {
  assets.AddFolder("content");
  assets.AddJson("next.json", R"({"Next": {}})");
  world.LoadScene("Boot");
  world.LoadScene("Next");
  RunFor(0.3);
  EXPECT_TRUE(Managers::SceneLoad && Managers::PooledEntities && Managers::TimeScale &&
              Managers::TimedEvents && Managers::DataTables && Managers::Settings && Managers::Localization &&
              Managers::SoundManager && Managers::PlayerInputs && Managers::GlobalUi);
  EXPECT_EQ(Logged("error in"), 0);
}

}  // namespace
