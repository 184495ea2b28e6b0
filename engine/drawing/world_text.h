#pragma once

#include <optional>
#include <string>

#include "engine/drawing/font.h"
#include "engine/drawing/renderer.h"

namespace engine {

// A text that stands in the world, its middle where the object is.
class WorldText : public Renderer {
 public:
  AUTHORED(Renderer, Font, Text, Color, LowerColor, OutlineColor)

  Ref<engine::Font> Font;
  std::string Text;
  engine::Color Color;
  std::optional<engine::Color> LowerColor;             // of the letters' lower half, if that is another
  engine::Color OutlineColor{0.08f, 0.05f, 0.11f, 1};  // none with alpha 0

  void Draw(Canvas& canvas) const override;
};

}  // namespace engine
