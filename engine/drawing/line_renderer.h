#pragma once

#include <vector>

#include "engine/drawing/renderer.h"

namespace engine {

// A line through points of the world: lasers, links and trails. Its material's texture is repeated along it.
class LineRenderer : public Renderer {
 public:
  AUTHORED(Renderer, Points, Width, WidthMultiplier, Color, EndColor)

  std::vector<Vec2> Points;
  float Width = 0.125f;  // in units
  float WidthMultiplier = 1;
  engine::Color Color, EndColor;

  void Draw(Canvas& canvas) const override;
};

}  // namespace engine
