#pragma once

#include "engine/drawing/renderer.h"
#include "game/core/engine_types.h"

namespace engine {
struct Shape;
}

namespace game {

// Ground that will hurt: hatched from the middle outwards, and full when the blow falls. It has the shape of
// the collider beside it, which may be switched off. On a fighter it lies at the feet, however that moves.
class DangerMark : public engine::Renderer {
 public:
  AUTHORED(engine::Renderer, Notice)

  float Notice = 0.8f;  // seconds from its appearance until the blow

  void OnEnabled() override;
  void Draw(engine::Canvas& canvas) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  double _begin = 0;

  void DrawShape(engine::Canvas& canvas, const engine::Shape& shape, Vec2 corner) const;
};

}  // namespace game
