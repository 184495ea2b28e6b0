#pragma once

#include <optional>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "engine/ui/events.h"
#include "engine/ui/layout_rect.h"

namespace engine {

class Dispatcher;
class Selectable;

// How a control looks in its states. What is left out looks as normal.
struct ControlState {
  AUTHORED(None, Sprite, Tint, ContentShift, ContentAlpha)
  Ref<engine::Sprite> Sprite;
  Color Tint;
  Vec2 ContentShift;
  float ContentAlpha = 1;
};
class ControlLook : public Asset {
 public:
  AUTHORED(Asset, Normal, Hovered, Pressed, Selected, Disabled)
  ControlState Normal;
  std::optional<ControlState> Hovered, Pressed, Selected, Disabled;
};

enum class NavigationMode { None, Horizontal, Vertical, Automatic, Explicit };
struct ButtonNavigation {
  AUTHORED(None, Mode, Wraps, Up, Down, Left, Right)
  NavigationMode Mode = NavigationMode::Automatic;
  bool Wraps = false;                     // from the last one to the first
  Ref<Selectable> Up, Down, Left, Right;  // these first; explicit means nobody else
};

// A control that keys and gamepads can reach.
class Selectable : public UiPart, public PressListener {
 public:
  AUTHORED(UiPart, IsInteractable, Navigation, Look)

  bool IsInteractable = true;
  ButtonNavigation Navigation;
  Ref<ControlLook> Look;  // worn by the image on its object

  bool IsUsable() const;  // and so say all groups above
  void Select();          // in the active dispatcher
  bool IsSelected() const;
  Selectable* Neighbour(MoveDirection direction) const;  // whom its navigation leads to; null stays

  void OnEnabled() override;

 protected:
  void Arrange(int axis) override;

 private:
  const ControlState& CurrentState() const;
  Selectable* Nearest(Vec2 direction, bool fromOtherEnd) const;
};

}  // namespace engine
