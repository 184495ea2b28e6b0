#pragma once

#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// A picture that flies from one place on the screen to another, and is gone.
class UiParticle : public engine::Component {
 public:
  AUTHORED(engine::Component, _image)

  void Initialize(Ref<engine::Sprite> sprite, Vec2 endPosition, float travelTime);

 private:
  Ref<engine::Image> _image;
  void Vanish();
};

// Flares up around the middle of an element, and is gone.
class UiHighlight : public engine::Component {
 public:
  AUTHORED(engine::Component, _image)

  void Initialize(engine::Color color, float size);

 private:
  Ref<engine::Image> _image;
  void Vanish();
};

}  // namespace game
