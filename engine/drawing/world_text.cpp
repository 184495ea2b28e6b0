#include "engine/drawing/world_text.h"

#include <cmath>

#include "engine/drawing/sprite.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(WorldText);

void WorldText::Draw(Canvas& canvas) const {
  if (!Font || Text.empty()) return;
  Vec2 middle = Owner().Position() * PixelsPerUnit, size = Font->MeasureText(Text);
  int x = static_cast<int>(std::floor(middle.x - size.x / 2 + 0.5f));
  int y = static_cast<int>(std::floor(-middle.y - size.y / 2 + 0.5f));
  auto draw = [&](int right, int down, engine::Color color) {
    Paint paint = PaintWith(color);
    paint.IsLit = false;
    Font->DrawText(canvas, Text, x + right, y + down, paint);
  };
  if (OutlineColor.a > 0)
    for (auto [right, down] : {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}})
      draw(right, down, OutlineColor.WithAlpha(OutlineColor.a * Color.a));
  draw(0, 0, Color);
}

}  // namespace engine
