#include "game/app/game_app.h"

#include <nlohmann/json.hpp>

#include "engine/template.h"
#include "game/app/platform/android_utilities.h"
#include "game/app/platform/ios_utilities.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"

namespace game {

REGISTER_TYPE(GameStart);

namespace {

// A desktop is neither of the two. What asks the player for less stands for it, unless the services file says
// {"platform": "android"}.
std::shared_ptr<IPlatformUtilities> NewPlatformUtilities(bool isAndroid) {
  if (isAndroid) return engine::MakeShared<AndroidUtilities>();
  return engine::MakeShared<IosUtilities>();
}

}  // namespace

GameApp::GameApp(engine::AppOptions options) : App(std::move(options)) {
  engine::Random::Seed(ClockSeed());  // no two games throw the same dice
  auto& world = engine::World::Current();
  Managers::FollowSceneChanges();
  Managers::PlatformUtilities = NewPlatformUtilities(ScriptOf("platform") == "android");
  world.SceneFailed += {this, &GameApp::HearFailedScene};
  world.LoadScene(FirstScene().empty() ? engine::Assets::Current().Load<GameStart>("Game")->FirstScene.Key()
                                       : "Shortcut");
}

// What still lives may turn to a service while it is destroyed.
GameApp::~GameApp() {
  engine::World::Current().Clear();
  Managers::PlatformUtilities = nullptr;
}

void GameApp::HearFailedScene(const std::string&, const std::string& reason) {
  auto& world = engine::World::Current();
  if (!world.CurrentScene().empty()) return;  // the one before it goes on
  _failure = reason;
  world.Quit();
}

}  // namespace game
