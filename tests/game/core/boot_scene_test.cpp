#include <filesystem>
#include <set>

#include "game/app/game_app.h"
#include "game/core/managers.h"
#include "tests/game/core/game_fixture.h"

namespace {

using namespace engine;
using game::GameTest;
using game::Managers;

TEST_F(GameTest, TheBootSceneBringsEveryServiceThatLasts) {
  assets.AddFolder("content");
  assets.AddJson("next.json", R"({"First": {"children": [{"template": "Managers"}]}, "Next": {}})");
  world.LoadScene("First");
  world.LoadScene("Next");
  RunFor(0.3);
  EXPECT_TRUE(Managers::SceneLoad && Managers::PooledEntities && Managers::TimeScale &&
              Managers::TimedEvents && Managers::DataTables && Managers::Settings && Managers::Localization &&
              Managers::SoundManager && Managers::PlayerInputs && Managers::GlobalUi);
  EXPECT_EQ(Logged("error in"), 0);
}

TEST(GameStart, NoTwoGamesThrowTheSameDice) {
  auto folder = std::filesystem::temp_directory_path() / "dice";
  std::set<Random::State> seen;
  for (int i = 0; i < 3; ++i) {
    Random::Seed(1);  // as a new process begins
    game::GameApp app({.ContentFolder = "content", .DataFolder = folder, .HasWindow = false});
    seen.insert(Random::CurrentState());
  }
  EXPECT_EQ(seen.size(), 3u);
  std::filesystem::remove_all(folder);
}

}  // namespace
