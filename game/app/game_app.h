#pragma once

#include "engine/app/app.h"
#include "game/app/services/services.h"

namespace game {

// The asset "Game": how it begins.
class GameStart : public engine::Asset {
 public:
  AUTHORED(engine::Asset, FirstScene)
  engine::AssetRef<engine::SceneObject> FirstScene;
};

// The running game, for its own program and for the driver alike.
class GameApp : public engine::App {
 public:
  explicit GameApp(engine::AppOptions options);
  ~GameApp() override;

  // Why it could not even begin; empty when it could.
  const std::string& Failure() const { return _failure; }

 private:
  Services _services;
  std::string _failure;
  void HearFailedScene(const std::string& scene, const std::string& reason);
};

}  // namespace game
