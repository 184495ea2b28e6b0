#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <vector>

#include "game/app/game_app.h"
#include "game/core/managers.h"
#include "game/live/daily_rewards_controller.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/framework/lui_views_controller.h"
#include "tests/game/core/test_date.h"
#include "tests/game/progression/belongings.h"

namespace game {

// The running game in a quiet hall, used by hand.
class ScreensTest : public testing::Test, protected TestDate {
 protected:
  ScreensTest();

  static std::filesystem::path Folder() { return std::filesystem::temp_directory_path() / "screens"; }

  void Run(double seconds);
  // Something of the test's own, as content writes it.
  engine::SceneObject& Show(const std::string& authored, engine::SceneObject* parent = nullptr);

  static engine::Vec2 MiddleOf(const engine::SceneObject& object);
  void Touch(engine::TouchPhase phase, engine::Vec2 pixel);
  void Hold(const engine::SceneObject& object, double seconds);
  void Tap(const engine::SceneObject& object) { Hold(object, 0); }
  void Tap(const std::string& name);  // of what is on the screen, as the driver finds it
  void Press(engine::Control control, double seconds = 0.02);
  void PlugGamepad() { engine::Input::Current().ConnectGamepad({}); }

  static GlobalUiManager& Ui() { return *Managers::GlobalUi; }
  static std::string Screen() { return Ui().CurrentScreenName(); }
  static std::string Selected();
  float HeroWalked() const { return HeroPosition() - _heroStart; }  // to the right, since the test began
  static bool TimeStands() { return engine::GameClock.scale == 0; }
  static const engine::Control& Escape();

  engine::Object listener;
  std::vector<std::string> errors;
  GameApp app{{.ContentFolder = "content",
               .DataFolder = NewFolder(),
               .FirstScene = "TrainingRoom",
               .HasWindow = false}};

 private:
  int _shown = 0;
  float _heroStart = 0;

  static std::filesystem::path NewFolder();
  static float HeroPosition();
};

}  // namespace game
