#pragma once

#include <gtest/gtest.h>

#include "engine/assets.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/analytics_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/settings_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/feedback/floating_texts_manager.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/live/game_metrics_manager.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"
#include "tests/game/core/test_date.h"

namespace game {

// Services that the rules of fights speak to. They listen, and do nothing.
class SilentServices {
 protected:
  SilentServices() {
    Managers::Run = &_run;
    Managers::GameMetrics = &_metrics;
    Managers::FloatingTexts = &_texts;
    Managers::SoundManager = &_sounds;
    Managers::Analytics = &_analytics;
    Managers::Settings = &_settings;
    Managers::Fx = &_fx;
    Managers::CashShop = &_shop;
    Managers::Ads = &_ads;
    Managers::SceneLoad = &_scenes;
    Managers::PlayerInputs = &_inputs;
    Managers::Player = &_player;
  }

 private:
  RunManager _run;
  GameMetricsManager _metrics;
  FloatingTextsManager _texts;
  game::SoundManager _sounds;
  AnalyticsManager _analytics;
  SettingsManager _settings;
  FxManager _fx;
  CashShopManager _shop;
  AdsManager _ads;
  SceneLoadManager _scenes;
  PlayerInputsManager _inputs;
  PlayerManager _player;
};

// A game whose only content is what the test gives it. Its dice and its date are the same in every run.
class GameTest : public testing::Test, SilentServices, protected TestDate {
 protected:
  GameTest() {
    engine::Log::Written += _hear;
    Managers::FollowSceneChanges();
    engine::Random::Seed(1);  // the same dice, whichever tests came before
  }
  ~GameTest() override { engine::Log::Written -= _hear; }

  template <class Manager>
  Manager& Add() {
    auto& object = world.Add(engine::ReadableName(typeid(Manager)));
    object.SurviveSceneChanges();
    return object.Add<Manager>();
  }
  void RunFor(double seconds, double frame = 0.1) {
    for (double end = engine::GameClock.realNow + seconds - 1e-6; engine::GameClock.realNow < end;)
      world.Frame(frame);
  }
  int Logged(std::string_view text) const {
    return std::ranges::count_if(_log, [&](auto& line) { return line.find(text) != line.npos; });
  }

  engine::Assets assets;
  engine::World world;

 private:
  std::vector<std::string> _log;
  engine::SceneObject _ear;
  engine::Handler<const engine::LogEntry&> _hear{
      &_ear, [this](const engine::LogEntry& entry) { _log.push_back(entry.Text); }};
};

}  // namespace game
