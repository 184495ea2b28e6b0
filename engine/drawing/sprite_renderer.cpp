#include "engine/drawing/sprite_renderer.h"

#include "engine/template.h"

namespace engine {

REGISTER_TYPE(SpriteRenderer);

void SpriteRenderer::Draw(Canvas& canvas) const {
  if (!Sprite || Color.a <= 0) return;
  Paint paint = PaintWith(Color);
  paint.FlipX = FlipX;
  paint.FlipY = FlipY;
  DrawSprite(canvas, *Sprite, Owner().DrawnPlace(), paint);
}

}  // namespace engine
