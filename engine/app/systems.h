#pragma once

#include <filesystem>
#include <string>

#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/assets.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/http.h"
#include "engine/input/input.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/settings_store.h"
#include "engine/sound/sound.h"
#include "engine/ui/ui.h"
#include "engine/world.h"

namespace engine {

struct AppOptions {
  std::filesystem::path ContentFolder, DataFolder;
  std::filesystem::path ServicesFile{};  // what stands in for the outside services does as it says
  std::string Title{};
  std::string FirstScene{};  // in place of the one that the game begins with
  int ScreenWidth = 1280, ScreenHeight = 720;  // the player may change a window's
  bool HasWindow = true;  // and sound; without them nothing is seen or heard, but all of it happens
};

// All that a running game has one of, in the order in which it is made. A new system is one more line.
struct Systems {
  explicit Systems(AppOptions options) : Options(std::move(options)) {}
  ~Systems() { World.Clear(); }

  const AppOptions Options;
  engine::Assets Assets{Options.ContentFolder};
  engine::SettingsStore Settings{Options.DataFolder / "settings.json"};
  engine::World World;
  engine::Screen Screen{{.HasWindow = Options.HasWindow,
                         .Width = Options.ScreenWidth,
                         .Height = Options.ScreenHeight,
                         .Title = Options.Title}};
  engine::Http Http;
  engine::Input Input{Options.DataFolder / "controls.json"};
  engine::Physics Physics;
  engine::Navigation Navigation;
  engine::Animation Animation;
  engine::Tweens Tweens;
  engine::Drawing Drawing;
  engine::Ui Ui;
  engine::Sound Sound{Options.HasWindow ? Sound::Output::Card : Sound::Output::Unheard};
};

}  // namespace engine
