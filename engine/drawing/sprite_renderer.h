#pragma once

#include "engine/drawing/renderer.h"
#include "engine/drawing/sprite.h"

namespace engine {

class SpriteRenderer : public Renderer {
 public:
  AUTHORED(Renderer, Sprite, Color, FlipX, FlipY)

  Ref<engine::Sprite> Sprite;  // empty shows nothing
  engine::Color Color;
  bool FlipX = false, FlipY = false;

  void Draw(Canvas& canvas) const override;
};

}  // namespace engine
