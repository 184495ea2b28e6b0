#pragma once

#include <functional>
#include <string>

#include "engine/app/state_report.h"
#include "engine/input/input.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {

// The real game from its first frame on, and a finger.
struct StartTest : ServicesTest {
  void StartGame(const std::string& script = "{}") {
    if (app) Quit();
    Start(script, "phone", "");
    Managers::Settings->SetHasSeenLatestWhatsNewPopup(true);
  }
  static std::string Scene() { return engine::World::Current().CurrentScene(); }
  static bool IsThere(const std::string& element) {
    try {
      return engine::StateReport::Of("element", element).at("usable");
    } catch (const std::invalid_argument&) {
      return false;
    }
  }
  void Touch(engine::Vec2 place) {
    for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
      engine::Input::Current().SetTouch(1, phase, place);
      Run(0.02);
    }
  }
  void Press(const std::string& key) {
    for (engine::Vec2 value : {engine::Vec2(1, 0), engine::Vec2()}) {
      engine::Input::Current().Set(engine::Control::Named("Keyboard/" + key), value);
      Run(0.05);
    }
  }
  void Tap(const std::string& element) {
    Run(0.7);  // popups take no answer at once
    auto place = engine::StateReport::Of("element", element).at("position");
    Touch({place[0], place[1]});
  }
  // How long it takes, or more than the limit.
  double Wait(const std::function<bool()>& condition, double limit) {
    double start = engine::GameClock.realNow;
    while (!condition() && engine::GameClock.realNow - start < limit) Run(0.1);
    return engine::GameClock.realNow - start;
  }
  static bool IsAsked() { return Managers::GlobalUi && IsThere("buttons/continue"); }
  static bool CanEnter() { return IsThere("start/enter"); }
  static bool IsInRoom() { return Scene() == "Run"; }
};

}  // namespace game
