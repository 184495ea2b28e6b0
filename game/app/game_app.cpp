#include "game/app/game_app.h"

#include "engine/template.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"

namespace game {

REGISTER_TYPE(GameStart);

GameApp::GameApp(engine::AppOptions options) : App(std::move(options)) {
  engine::Random::Seed(ClockSeed());  // no two games throw the same dice
  auto& world = engine::World::Current();
  Managers::FollowSceneChanges();
  world.SceneFailed += {this, &GameApp::HearFailedScene};
  world.LoadScene(engine::Assets::Current().Load<GameStart>("Game")->FirstScene.Key());
}

void GameApp::HearFailedScene(const std::string&, const std::string& reason) {
  auto& world = engine::World::Current();
  if (!world.CurrentScene().empty()) return;  // the one before it goes on
  _failure = reason;
  world.Quit();
}

}  // namespace game
