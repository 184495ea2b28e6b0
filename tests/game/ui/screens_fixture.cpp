#include "tests/game/ui/screens_fixture.h"

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/log.h"

namespace game {

using namespace engine;

ScreensTest::ScreensTest() {
  Log::Written += {&listener, [this](const LogEntry& entry) {
                     if (entry.Level == LogLevel::Error) errors.push_back(entry.Text);
                   }};
  Assets::Current().AddFolder("tests/game/training_room");
  Drawing::Current().DrawsEachFrame = false;
  Run(0.6);  // it has faded in
  // Newcomers are led into the introduction, wherever they come from.
  Give("BeatIntroduction");
  Give("SawSigns");
  // Today's gift was claimed, or it would lie over the kitchen.
  SerializableDailyRewardsState today{.LastClaimTime = now.Ticks()};
  Managers::Progression->DailyRewards = MakeShared<DailyRewardsController>(&today);
  _heroStart = HeroPosition();
}

// Emptied before the game begins: the one before still saves while it ends.
std::filesystem::path ScreensTest::NewFolder() {
  std::filesystem::remove_all(Folder());
  return Folder();
}

void ScreensTest::Run(double seconds) {
  constexpr double Frame = 1 / 60.0;
  for (double end = GameClock.realNow + seconds - Frame / 2; GameClock.realNow < end;) app.Frame(Frame);
}

SceneObject& ScreensTest::Show(const std::string& authored, SceneObject* parent) {
  std::string key = "shown" + std::to_string(++_shown);
  auto& assets = Assets::Current();
  assets.AddJson(key + ".json", "{\"" + key + "\": " + authored + "}");
  auto& hud = Ui().GetSceneView(LuiViewType::Hud).Owner();
  auto& object = Instantiate(*assets.Load<SceneObject>(key), parent ? parent : &hud);
  Run(0.02);
  return object;
}

Vec2 ScreensTest::MiddleOf(const SceneObject& object) {
  auto& rect = *LayoutRect::Of(object);
  return rect.ToScreen(rect.Area().Center());
}

void ScreensTest::Touch(TouchPhase phase, Vec2 pixel) {
  Input::Current().SetTouch(1, phase, pixel);
  Run(0.01);
}

void ScreensTest::Hold(const SceneObject& object, double seconds) {
  Touch(TouchPhase::Began, MiddleOf(object));
  Run(seconds);
  Touch(TouchPhase::Ended, MiddleOf(object));
}

void ScreensTest::Tap(const std::string& name) {
  auto place = StateReport::Of("element", name).at("position");
  Touch(TouchPhase::Began, {place[0], place[1]});
  Touch(TouchPhase::Ended, {place[0], place[1]});
}

void ScreensTest::Press(Control control, double seconds) {
  Input::Current().Set(control, {1, 0});
  Run(seconds);
  Input::Current().Set(control, {});
  Run(0.02);
}

std::string ScreensTest::Selected() {
  auto selected = StateReport::Of("selected");
  return selected.is_null() ? "" : selected.get<std::string>();
}

const Control& ScreensTest::Escape() {
  static const auto escape = Control::Named("Keyboard/Escape");
  return escape;
}

float ScreensTest::HeroPosition() { return StateReport::Of("object", "Managers/Player/Hero")["position"][0]; }

}  // namespace game
