#include "engine/ui/selectable.h"

#include <algorithm>
#include <cmath>

#include "engine/drawing/screen.h"
#include "engine/template.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/image.h"
#include "engine/ui/keeps_selection.h"
#include "engine/ui/ui.h"
#include "engine/ui/ui_canvas.h"

namespace engine {

REGISTER_TYPE(ControlLook);
REGISTER_TYPE(Selectable);

namespace {
Dispatcher* ActiveDispatcher() { return Ui::Exists() ? Ui::Current().ActiveDispatcher() : nullptr; }

// On the screen, the box around an element.
Rect BoxOf(const LayoutRect& rect) {
  Transform toScreen = rect.Canvas().ToScreen() * rect.Owner().Place();
  Vec2 a = toScreen.Point(rect.Area().min), b = toScreen.Point(rect.Area().max);
  return {Min(a, b), Max(a, b)};
}

// Who uses keys sees where he is, also if that can't be pressed.
bool IsMarkedThoughDisabled(const Selectable& control) {
  return !control.IsInteractable && control.Look->Selected && control.IsSelected() &&
         ActiveDispatcher()->ShowsSelection() && LayoutRect::Of(control.Owner())->IsUsable();
}
}  // namespace

void Selectable::OnEnabled() {
  if (Ui::Exists()) Ui::Current().Add(*this);
}

bool Selectable::IsUsable() const { return IsInteractable && IsActiveAndEnabled() && OwnRect().IsUsable(); }

// Nothing takes the selection away from the screen that lies over it.
void Selectable::Select() {
  if (!OwnRect().IsUsable()) return;
  if (auto* dispatcher = ActiveDispatcher()) dispatcher->Select(&Owner());
}
bool Selectable::IsSelected() const {
  auto* dispatcher = ActiveDispatcher();
  return dispatcher && dispatcher->Selected().Id() == Owner().Id();
}

const ControlState& Selectable::CurrentState() const {
  auto or_ = [this](const std::optional<ControlState>& state) -> const ControlState& {
    return state ? *state : Look->Normal;
  };
  if (!IsUsable()) return or_(Look->Disabled);
  auto* dispatcher = ActiveDispatcher();
  if (!dispatcher) return Look->Normal;
  if (dispatcher->IsPressed(Owner())) return or_(Look->Pressed);
  if (dispatcher->ShowsSelection() && IsSelected()) return or_(Look->Selected);
  if (dispatcher->IsHovered(Owner())) return or_(Look->Hovered);
  return Look->Normal;
}

void Selectable::Arrange(int axis) {
  if (axis != 0 || !Look) return;
  const ControlState& state = CurrentState();
  auto& rect = OwnRect();
  rect.ContentShift = state.ContentShift;
  rect.ContentAlpha = state.ContentAlpha;
  if (auto* image = Find<Image>()) {
    image->Sprite = state.Sprite ? state.Sprite : Look->Normal.Sprite;
    image->Color = state.Tint;
    if (!IsMarkedThoughDisabled(*this)) return;
    image->Sprite = Look->Selected->Sprite;
    if (state.Tint.a == 0) image->Color = Look->Selected->Tint;
  }
}

Selectable* Selectable::Neighbour(MoveDirection direction) const {
  if (direction != MoveDirection::None) {
    const Ref<Selectable>* targets[] = {&Navigation.Left, &Navigation.Up, &Navigation.Right,
                                        &Navigation.Down};
    auto* target = targets[static_cast<int>(direction)]->Get();
    if (target && target->IsUsable()) return target;
  }
  bool isSideways = direction == MoveDirection::Left || direction == MoveDirection::Right;
  switch (Navigation.Mode) {
    case NavigationMode::None:
    case NavigationMode::Explicit:
      return nullptr;
    case NavigationMode::Horizontal:
      if (!isSideways) return nullptr;
      break;
    case NavigationMode::Vertical:
      if (isSideways) return nullptr;
      break;
    case NavigationMode::Automatic:
      break;
  }
  constexpr Vec2 Directions[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {0, 0}};
  Vec2 way = Directions[static_cast<int>(direction)];
  auto* nearest = Nearest(way, false);
  return nearest || !Navigation.Wraps ? nearest : Nearest(way, true);
}

// What lies straight ahead comes before what is closer, but aside. Sideways one stays in the row as long as
// it goes on within half a screen, and then rather goes ahead than up or down.
Selectable* Selectable::Nearest(Vec2 direction, bool fromOtherEnd) const {
  Rect own = BoxOf(OwnRect());
  if (fromOtherEnd) {
    Vec2 back = direction * -2 * Screen::CurrentSize();
    own = {own.min + back, own.max + back};
  }
  Selectable* nearest = nullptr;
  float least = 0;
  auto* panel = Owner().FindInParents<KeepsSelection>();
  for (auto* other : Ui::Current().Selectables()) {
    if (other == this || other->Navigation.Mode == NavigationMode::None || !other->IsUsable()) continue;
    if (panel && other->Owner().FindInParents<KeepsSelection>() != panel) continue;
    Rect box = BoxOf(other->OwnRect());
    Vec2 between = box.Center() - own.Center(), gap = Max(box.min - own.max, own.min - box.max);
    Vec2 half = own.Size() * direction / 2;
    if (Dot(between, direction) <= std::abs(half.x) + std::abs(half.y)) continue;
    Vec2 across{std::abs(direction.y), std::abs(direction.x)};
    float ahead = std::max(0.f, Dot(gap, {std::abs(direction.x), std::abs(direction.y)}));
    float aside = std::max(0.f, Dot(gap, across));
    constexpr float GapAside = 4, MiddleAside = 0.1f, OtherRow = 10000;
    float cost = ahead + aside * GapAside + std::abs(Dot(between, across)) * MiddleAside;
    bool isInRow = aside == 0 && ahead < Screen::CurrentSize().x / 2;
    if (direction.x != 0 && !isInRow) cost += aside > ahead ? 2 * OtherRow : OtherRow;
    if (!nearest || cost < least) nearest = other, least = cost;
  }
  return nearest;
}

}  // namespace engine
