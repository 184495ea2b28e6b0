#pragma once

#include <functional>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

// Offers a newer version of the game, or insists on it. Its opener closes it.
class UpdateGamePopup : public engine::Component {
 public:
  AUTHORED(engine::Component, delayUpdateButton)
  OPERATIONS(engine::Component, OnStartUpdate, OnDelayUpdate)
  using Action = std::function<void()>;

  // Opens it, and is over when somebody calls what the start is given, or the player delays the update.
  static Routine Ask(std::function<void(Action end)> startUpdate, bool canUpdateBeDelayed);

  void Initialize(Action startUpdate, Action delayUpdate, bool canUpdateBeDelayed);
  void OnStartUpdate() {
    if (startUpdateCallback) startUpdateCallback();
  }
  void OnDelayUpdate() {
    if (delayUpdateCallback) delayUpdateCallback();
  }

 private:
  Ref<engine::SceneObject> delayUpdateButton;
  Action startUpdateCallback, delayUpdateCallback;
};

}  // namespace game
