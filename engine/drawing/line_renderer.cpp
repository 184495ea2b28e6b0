#include "engine/drawing/line_renderer.h"

#include <cmath>

#include "engine/drawing/sprite.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(LineRenderer);

void LineRenderer::Draw(Canvas& canvas) const {
  if (Width * WidthMultiplier <= 0) return;
  static const Picture white = [] {
    Picture picture(1, 1);
    picture.Pixels[0] = 0xFFFFFFFF;
    return picture;
  }();
  const Material* material = CurrentMaterial();
  const Sprite* texture = material ? material->MainTexture.Get() : nullptr;
  const Picture& picture = texture ? texture->Recolored(material->CurrentLook().Recoloring) : white;

  float width = std::max(1.f, Width * WidthMultiplier * PixelsPerUnit);
  for (size_t i = 1; i < Points.size(); ++i) {
    Vec2 from = Vec2{Points[i - 1].x, -Points[i - 1].y} * PixelsPerUnit;
    Vec2 way = Vec2{Points[i].x, -Points[i].y} * PixelsPerUnit - from;
    float length = way.Length();
    if (!(length > 0) || !std::isfinite(length)) continue;
    // Whole pictures, a little stretched; a plain line needs only as many pieces as its colours do.
    float pieceLength = texture ? static_cast<float>(picture.Width) : Color == EndColor ? length : 4;
    int pieces = std::max(1, static_cast<int>(std::lround(length / pieceLength)));
    Vec2 step = way / static_cast<float>(pieces), across = Vec2{-way.y, way.x} / length * width;
    for (int piece = 0; piece < pieces; ++piece) {
      float part = (static_cast<float>(i - 1) + static_cast<float>(piece) / static_cast<float>(pieces)) /
                   static_cast<float>(Points.size() - 1);
      Transform place{step / static_cast<float>(picture.Width), across / static_cast<float>(picture.Height),
                      from + step * static_cast<float>(piece) - across / 2};
      canvas.Draw(picture, place, PaintWith(Lerp(Color, EndColor, part)));
    }
  }
}

}  // namespace engine
