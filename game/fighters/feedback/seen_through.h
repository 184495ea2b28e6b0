#pragma once

#include "engine/drawing/renderer.h"

namespace game {

// Whoever stands behind somebody taller shows through him.
class SeenThrough : public engine::Renderer {
 public:
  AUTHORED(engine::Renderer, _opacity)
  void Draw(engine::Canvas& canvas) const override;

 private:
  float _opacity = 0.6f;
};

}  // namespace game
