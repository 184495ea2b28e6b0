#include "engine/drawing/world_text.h"

#include <cmath>

#include "engine/template.h"

namespace engine {

REGISTER_TYPE(WorldText);

void WorldText::Draw(Canvas& canvas) const {
  if (!Font || Text.empty()) return;
  Transform place = ToPixels(Owner().DrawnPlace());
  Vec2 corner = Font->MeasureText(Text) / -2;
  corner = {std::floor(corner.x), std::floor(corner.y)};
  auto draw = [&](Vec2 offset, engine::Color color) {
    Paint paint = PaintWith(color);
    paint.IsLit = false;
    Font->DrawText(canvas, Text, {place.right, place.up, place.Point(corner + offset)}, paint);
  };
  if (OutlineColor.a > 0)
    for (Vec2 offset : {Vec2{-1, 0}, Vec2{1, 0}, Vec2{0, -1}, Vec2{0, 1}})
      draw(offset, OutlineColor.WithAlpha(OutlineColor.a * Color.a));
  draw({}, Color);
  if (!LowerColor) return;
  canvas.ShowBelow(place.Point({0, corner.y + Font->MiddleOfCapitals()}).y);
  draw({}, *LowerColor);
  canvas.ShowEverywhere();
}

}  // namespace engine
