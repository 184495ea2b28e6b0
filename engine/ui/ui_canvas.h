#pragma once

#include "engine/ui/layout_rect.h"

namespace engine {

// One pixel of the interface's art covers so many units of a canvas; it is half as large as one of the
// world's.
constexpr float UnitsPerPixel = 3;

// What elements stand on: the whole screen, or a place in the world. A screen measures at least 1920 x 1080
// units, whatever its pixels; a tile of the world 96. What stands in the world has the size of its
// LayoutRect, stays upright, and is never behind a wall.
class UiCanvas : public UiPart {
 public:
  AUTHORED(UiPart, IsInWorld, Order)

  bool IsInWorld = false;
  int Order = 0;  // higher ones are in front, and the screen's in front of the world's

  float Scale() const;         // pixels of the screen for one unit
  Transform ToScreen() const;  // from the world's space, in pixels from the lower left corner

  void OnEnabled() override;

 private:
  friend class Ui;
  void Fit();
};

// Keeps what stands in it away from the edges of the screen, and from the camera and the round corners that
// long phones have on their sides. Its LayoutRect fills the canvas.
class SafeArea : public UiPart {
 public:
  AUTHORED(UiPart, Margin)

  float Margin = 36;

  void OnEnabled() override { OnLateUpdate(); }
  void OnLateUpdate() override;
};

// Fades all that stands on its object and below, and lets it be used or not.
class GroupFader : public Component {
 public:
  AUTHORED(Component, Alpha, IsInteractable, BlocksInput)

  float Alpha = 1;
  bool IsInteractable = true;  // else its controls do nothing, though they still stop pointers
  bool BlocksInput = true;     // else pointers reach what lies behind
};

// Cuts off what stands below it and reaches beyond its edges.
class Mask : public Component {
 public:
  AUTHORED(Component)
};

}  // namespace engine
