#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/log.h"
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
  ScreensTest() {
    engine::Log::Written += {&listener, [this](const engine::LogEntry& entry) {
                               if (entry.Level == engine::LogLevel::Error) errors.push_back(entry.Text);
                             }};
    engine::Assets::Current().AddFolder("tests/game/training_room");
    engine::Drawing::Current().DrawsEachFrame = false;
    Run(0.6);  // it has faded in
    // Newcomers are led into the introduction, wherever they come from.
    Give("BeatIntroduction");
    // Today's gift was claimed, or it would lie over the kitchen.
    SerializableDailyRewardsState today{.LastClaimTime = now.Ticks()};
    Managers::Progression->DailyRewards = engine::MakeShared<DailyRewardsController>(&today);
    _heroStart = HeroPosition();
  }

  static std::filesystem::path Folder() { return std::filesystem::temp_directory_path() / "screens"; }
  // Emptied before the game begins: the one before still saves while it ends.
  static std::filesystem::path NewFolder() {
    std::filesystem::remove_all(Folder());
    return Folder();
  }

  void Run(double seconds) {
    constexpr double Frame = 1 / 60.0;
    for (double end = engine::GameClock.realNow + seconds - Frame / 2; engine::GameClock.realNow < end;)
      app.Frame(Frame);
  }

  // Something of the test's own, as content writes it.
  engine::SceneObject& Show(const std::string& authored, engine::SceneObject* parent = nullptr) {
    std::string key = "shown" + std::to_string(++_shown);
    auto& assets = engine::Assets::Current();
    assets.AddJson(key + ".json", "{\"" + key + "\": " + authored + "}");
    auto& hud = Ui().GetSceneView(LuiViewType::Hud).Owner();
    auto& object = engine::Instantiate(*assets.Load<engine::SceneObject>(key), parent ? parent : &hud);
    Run(0.02);
    return object;
  }

  static engine::Vec2 MiddleOf(const engine::SceneObject& object) {
    auto& rect = *engine::LayoutRect::Of(object);
    return rect.ToScreen(rect.Area().Center());
  }
  void Touch(engine::TouchPhase phase, engine::Vec2 pixel) {
    engine::Input::Current().SetTouch(1, phase, pixel);
    Run(0.01);
  }
  void Hold(const engine::SceneObject& object, double seconds) {
    Touch(engine::TouchPhase::Began, MiddleOf(object));
    Run(seconds);
    Touch(engine::TouchPhase::Ended, MiddleOf(object));
  }
  void Tap(const engine::SceneObject& object) { Hold(object, 0); }
  // What has that name on the screen, as the driver finds it.
  void Tap(const std::string& name) {
    auto place = engine::StateReport::Of("element", name).at("position");
    Touch(engine::TouchPhase::Began, {place[0], place[1]});
    Touch(engine::TouchPhase::Ended, {place[0], place[1]});
  }
  void Press(engine::Control control, double seconds = 0.02) {
    engine::Input::Current().Set(control, {1, 0});
    Run(seconds);
    engine::Input::Current().Set(control, {});
    Run(0.02);
  }
  void PlugGamepad() { engine::Input::Current().ConnectGamepad({}); }

  static GlobalUiManager& Ui() { return *Managers::GlobalUi; }
  static std::string Screen() { return Ui().CurrentScreenName(); }
  static std::string Selected() {
    auto selected = engine::StateReport::Of("selected");
    return selected.is_null() ? "" : selected.get<std::string>();
  }
  // To the right, since the test began.
  float HeroWalked() const { return HeroPosition() - _heroStart; }
  static bool TimeStands() { return engine::GameClock.scale == 0; }
  static const engine::Control& Escape() {
    static const auto escape = engine::Control::Named("Keyboard/Escape");
    return escape;
  }

  engine::Object listener;
  std::vector<std::string> errors;
  GameApp app{{.ContentFolder = "content",
               .DataFolder = NewFolder(),
               .FirstScene = "TrainingRoom",
               .HasWindow = false}};

 private:
  int _shown = 0;
  float _heroStart = 0;
  static float HeroPosition() {
    return engine::StateReport::Of("object", "Managers/Player/Hero")["position"][0];
  }
};

}  // namespace game
