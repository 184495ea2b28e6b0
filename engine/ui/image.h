#pragma once

#include <optional>

#include "engine/drawing/sprite.h"
#include "engine/ui/layout_rect.h"

namespace engine {

// Whatever can be seen of an element.
class Graphic : public UiPart {
 public:
  AUTHORED(UiPart, Color, StopsTouches)

  engine::Color Color;
  bool StopsTouches = true;  // else they reach what lies behind

 protected:
  bool StopsPointers(Vec2 point) override { return StopsTouches && OwnRect().Area().Contains(point); }
};

enum class ImageFill { Whole, FromLeft, FromRight, FromBottom, FromTop, Clockwise };

// A picture, or a plain area without a sprite. A sprite with borders becomes a frame of any size; any other
// is shown as large as whole pixels allow, unless it is to be stretched.
class Image : public Graphic {
 public:
  AUTHORED(Graphic, Sprite, IsStretched, Fill, FillAmount)

  Ref<engine::Sprite> Sprite;
  bool IsStretched = false;
  ImageFill Fill = ImageFill::Whole;
  float FillAmount = 1;  // how much of it is shown

 protected:
  float Preferred(int axis) override;  // the sprite's own size
  void Draw(Painter& painter) override;

 private:
  Rect Shown(const Rect& area) const;
  void DrawFrame(Painter& painter, const Rect& area, const Rect& shown) const;
};

// Darkens all but one element, and stops touches there.
class Spotlight : public Graphic {
 public:
  AUTHORED(Graphic, Target, Margin)

  Ref<LayoutRect> Target;
  float Margin = 12;

 protected:
  void Draw(Painter& painter) override;
  bool StopsPointers(Vec2 point) override;

 private:
  Rect Hole() const;
};

}  // namespace engine
