#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "engine/log.h"
#include "game/app/game_app.h"
#include "game/app/services/stand_in.h"
#include "tests/game/core/test_date.h"
#include "tests/game/progression/belongings.h"

namespace game {

// The real game on one or more devices, with outside services that do what the test wants.
class ServicesTest : public testing::Test, protected TestDate {
 protected:
  ServicesTest() {
    engine::Log::Written += {&listener, [this](const engine::LogEntry& entry) {
                               log += entry.Text + "\n";
                               errors += entry.Level == engine::LogLevel::Error;
                             }};
    std::filesystem::create_directories(folder);
  }
  ~ServicesTest() override {
    app.reset();
    std::filesystem::remove_all(folder);
  }

  void Start(const std::string& script = "{}", const std::string& device = "phone",
             const std::string& scene = "TrainingRoom") {
    std::ofstream(folder / "services.json") << script;
    app.emplace(engine::AppOptions{.ContentFolder = content,
                                   .DataFolder = folder / device,
                                   .ServicesFile = folder / "services.json",
                                   .FirstScene = scene,
                                   .HasWindow = false});
    engine::Assets::Current().AddFolder("tests/game/training_room");
    engine::Drawing::Current().DrawsEachFrame = false;
    Run(0.1);
  }
  // For a build that carries these lines, too.
  void Build(const std::string& env) {
    content = folder / "content";
    std::filesystem::remove_all(content);
    std::filesystem::copy("content", content, std::filesystem::copy_options::recursive);
    std::ofstream(content / "game.env", std::ios::app) << "\n" << env << "\n";
  }
  void Quit() {
    engine::World::Current().Quit();
    app.reset();
  }
  void Run(double seconds) {
    constexpr double Frame = 0.05;
    for (double end = engine::GameClock.realNow + seconds - Frame / 2; engine::GameClock.realNow < end;)
      app->Frame(Frame);
  }

  // What a service was asked, in order: "initialize loadRewarded".
  static std::string CallsOf(const char* service) {
    std::string calls;
    for (const auto& call : StandIn::CallsOf(service))
      calls += (calls.empty() ? "" : " ") + call["call"].get<std::string>();
    return calls;
  }
  static Json LastCallOf(const char* service) { return StandIn::CallsOf(service).back(); }
  bool HasLogged(const std::string& text) const { return log.find(text) != log.npos; }

  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("services-" + std::to_string(getpid()));
  std::filesystem::path content = "content";
  engine::Object listener;
  std::string log;
  int errors = 0;
  std::optional<GameApp> app;
};

}  // namespace game
