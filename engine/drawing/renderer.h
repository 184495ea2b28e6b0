#pragma once

#include <memory>

#include "engine/component.h"
#include "engine/drawing/canvas.h"
#include "engine/drawing/material.h"
#include "engine/drawing/sorting_layer.h"

namespace engine {

// Whatever an object shows of itself: by sorting layer, then order; of what is left, the lower on the screen
// stands in front.
class Renderer : public Component {
 public:
  AUTHORED(Component, SortingLayer, SortingOrder, _material)

  engine::SortingLayer SortingLayer;
  int SortingOrder = 0;

  const Material* CurrentMaterial() const;  // its own or the shared one; null for plain colours
  void SetMaterial(Ref<Material> shared);   // and forgets its own
  Material& OwnMaterial();                  // a copy for this renderer alone, made when first asked for

  virtual void Draw(Canvas& canvas) const = 0;

  void OnEnabled() override;

 protected:
  Paint PaintWith(Color tint) const;  // as its material says
  // A sprite in the material's colours, with its outline, where the transform puts it.
  void DrawSprite(Canvas& canvas, const Sprite& sprite, const Transform& place, const Paint& paint) const;

 private:
  Ref<Material> _material;
  std::unique_ptr<Material> _own;
};

}  // namespace engine
