#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

// Of another size in nightmares: he dreams of our visit, and gets it nearly right.
class DreamtSize : public engine::Component {
 public:
  AUTHORED(engine::Component, _scale)
  void OnStarted() override;

 private:
  Vec2 _scale{1, 1};
};

}  // namespace game
