#pragma once

#include <string>

#include "engine/component.h"
#include "game/combat/floating_text_types.h"
#include "game/core/engine_types.h"
#include "game/fighters/graphics_height.h"

namespace game {

class FighterEntity;

// Numbers and words that rise from fighters. Only so many are shown at a time, the largest first.
class FloatingTextsManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void AddFloatingTextToQueue(const FloatingTextColor& color, std::string text, FloatingTextSize size,
                              bool isCrit, GraphicsHeight height, Ref<FighterEntity> fighterEntity);
};

}  // namespace game
