#pragma once

#include <vector>

#include "engine/drawing/renderer.h"
#include "engine/physics/shape.h"
#include "game/core/engine_types.h"

namespace game {

class InstantiateAoeCombatEffect;

// Ground that will hurt: hatched from the middle outwards, and full when the blow falls. Whoever has both
// feet outside then isn't touched. It takes its shape from the very thing that strikes, so it can't be wrong.
// On a fighter it lies at the feet, however that moves.
class DangerMark : public engine::Renderer {
 public:
  AUTHORED(engine::Renderer, Notice, Announces)

  float Notice = 0.8f;                        // seconds from its appearance until the blow
  Ref<InstantiateAoeCombatEffect> Announces;  // if nothing, the collider beside it strikes, once it is on

  std::vector<engine::Shape> Ground() const;  // in the world

  void OnEnabled() override;
  void Draw(engine::Canvas& canvas) const override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  double _begin = 0;
  engine::Rect _body;  // of whom it warns, seen from his feet

  engine::Transform Place() const;
  std::vector<engine::Shape> GroundAt(Vec2 place) const;
  void DrawShape(engine::Canvas& canvas, const engine::Shape& shape, Vec2 corner) const;
};

}  // namespace game
