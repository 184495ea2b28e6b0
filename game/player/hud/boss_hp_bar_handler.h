#pragma once

#include "engine/component.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// A boss's health, for as long as the one above its head can be seen.
class BossHpBarHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _bar, _hpBar)

  void OnUpdate() override;

 private:
  Ref<engine::SceneObject> _bar;
  Ref<engine::Image> _hpBar;
};

}  // namespace game
