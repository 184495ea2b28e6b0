#pragma once

#include <gtest/gtest.h>

#include "engine/assets.h"
#include "engine/input/input.h"
#include "engine/log.h"
#include "engine/ui/controls.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/ui.h"
#include "engine/ui/ui_canvas.h"

// A screen of 1280 x 720 pixels, which is a canvas of 1920 x 1080 units: three units are two pixels.
class UiTest : public testing::Test {
 protected:
  UiTest() {
    using namespace engine;
    Log::Written += {&listener, [this](const LogEntry& entry) {
                       if (entry.Level == LogLevel::Error) errors.push_back(entry.Text);
                     }};
    canvas = &world.Add("canvas");
    canvas->Add<LayoutRect>();
    canvas->Add<UiCanvas>();
    dispatcher = &world.Add("dispatcher").Add<Dispatcher>();
  }

  // An element as content writes it, on the canvas.
  engine::SceneObject& Show(const std::string& authored, engine::SceneObject* parent = nullptr) {
    std::string key = "shown" + std::to_string(++_shown);
    assets.AddJson(key + ".json", "{\"" + key + "\": " + authored + "}");
    auto& object = Instantiate(*assets.Load<engine::SceneObject>(key), parent ? parent : canvas);
    Frame();
    return object;
  }
  void Frame(int count = 1) {
    for (int i = 0; i < count; ++i) world.Frame(1 / 60.0);
  }
  static engine::LayoutRect& RectOf(const engine::SceneObject& object) {
    return *engine::LayoutRect::Of(object);
  }
  static engine::Vec2 MiddleOf(const engine::SceneObject& object) {
    return RectOf(object).ToScreen(RectOf(object).Area().Center());
  }

  void Touch(engine::TouchPhase phase, engine::Vec2 pixel, int finger = 1) {
    input.SetTouch(finger, phase, pixel);
    Frame();
  }
  void Tap(engine::Vec2 pixel) {
    Touch(engine::TouchPhase::Began, pixel);
    Touch(engine::TouchPhase::Ended, pixel);
  }
  void Tap(const engine::SceneObject& object) { Tap(MiddleOf(object)); }

  engine::Assets assets{"content"};
  engine::World world;
  engine::Input input;
  engine::Ui ui;
  engine::Object listener;
  std::vector<std::string> errors;
  engine::SceneObject* canvas;
  engine::Dispatcher* dispatcher;

 private:
  int _shown = 0;
};
