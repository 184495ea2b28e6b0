// However the game ends or is left, its own hooks run first, and while everything they need exists.
#include "engine/app/app.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/app/folder_lock.h"
#include "engine/template.h"

using namespace engine;

namespace {

std::vector<std::string> Heard;

class Witness : public Component {
 public:
  AUTHORED(Component)
  void OnStarted() override {
    World::Current().Quitting += {this, [this] { Tell("quitting"); }};
    World::Current().Paused += {this, [this](bool isPaused) { Tell(isPaused ? "paused" : "back"); }};
  }
  void OnDestroyed() override { Tell("destroyed"); }

 private:
  void Tell(const std::string& what) {
    SettingsStore::Current().Set("last-words", what);
    Input::Current().IsHeld(MouseControl::Left);
    Heard.push_back(what);
  }
};
REGISTER_TYPE(Witness);

class AppTest : public testing::Test {
 protected:
  AppTest() {
    std::filesystem::create_directories(folder / "content");
    std::ofstream(folder / "content/scene.json") << R"({"Scene": {"components": [{"type": "Witness"}]}})";
    std::ofstream(folder / "services.json") << R"({"ads": {"fails": 2}})";
    Heard.clear();
    app.emplace(AppOptions{.ContentFolder = folder / "content",
                           .DataFolder = folder / "data",
                           .ServicesFile = folder / "services.json",
                           .HasWindow = false});
    Instantiate(*Assets::Current().Load<SceneObject>("Scene"));
    app->Frame(0.02);
  }
  ~AppTest() override {
    app.reset();
    std::filesystem::remove_all(folder);
  }

  std::filesystem::path folder = std::filesystem::temp_directory_path() / "app";
  std::optional<App> app;
};

TEST_F(AppTest, ASignalEndsItOrderly) {
  std::raise(SIGTERM);
  EXPECT_TRUE(Heard.empty());  // not in the middle of something
  EXPECT_TRUE(app->IsOver());
  app.reset();
  EXPECT_EQ(Heard, (std::vector<std::string>{"quitting", "destroyed"}));
  EXPECT_EQ(SettingsStore(folder / "data/settings.json").GetText("last-words"), "destroyed");
}

TEST_F(AppTest, APhoneIsAnsweredBeforeItFreezesTheGame) {
  for (auto type : {SDL_APP_WILLENTERBACKGROUND, SDL_APP_DIDENTERFOREGROUND, SDL_APP_TERMINATING}) {
    SDL_Event event{.type = type};
    SDL_PushEvent(&event);
  }
  EXPECT_EQ(Heard, (std::vector<std::string>{"paused", "back", "quitting"}));
}

TEST_F(AppTest, AFolderBelongsToOneGameAtATime) {
  {
    FolderLock first(folder);
    EXPECT_THROW(FolderLock second(folder), std::runtime_error);
  }
  EXPECT_NO_THROW(FolderLock next(folder));
}

TEST_F(AppTest, StandInsForServicesFindTheirScript) {
  EXPECT_EQ(app->ScriptOf("ads")["fails"], 2);
  EXPECT_TRUE(app->ScriptOf("store").is_null());
}

}  // namespace
