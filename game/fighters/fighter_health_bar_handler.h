#pragma once

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

class FighterEntity;

// The bar above a fighter.
class FighterHealthBarHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)

  Ref<FighterEntity> Fighter;  // the fighter sets itself

  void UpdateHpBar();
  void ToggleAttackIndicator(bool on);
  void ToggleEnrageIndicator(bool on);
};

}  // namespace game
