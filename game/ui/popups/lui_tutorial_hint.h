#pragma once

#include <string>

#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// Shows which button to press: all else is dark, and a hand points at it.
class LuiTutorialHint : public engine::Component {
 public:
  AUTHORED(engine::Component, _hintUnmask, _hintImage, _handIconParent)

  void Initialize(const std::string& buttonId);  // shows nothing when there is no such button

 private:
  Ref<engine::Spotlight> _hintUnmask;
  Ref<engine::Image> _hintImage;  // wears the button's picture
  Ref<engine::LayoutRect> _handIconParent;

  void PointAt(const engine::LayoutRect& button);
};

}  // namespace game
