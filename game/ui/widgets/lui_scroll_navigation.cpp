#include "game/ui/widgets/lui_scroll_navigation.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/ui/ui.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiLoopScrollRectNavigation, RecyclingList);
REGISTER_TYPE(LuiLoopScrollRectCellNavigation);
REGISTER_TYPE(LuiScrollRectNavigation, ScrollView);
REGISTER_TYPE(LuiScrollRectCellNavigation);

// Recycling lists.

void LuiLoopScrollRectNavigation::OnMove(int currentIndex, MoveDirection direction) {
  auto& list = List();
  int columns = std::max(1, list.Content->Get<GridLayout>().CellsPerLine()), last = list.Total() - 1;
  bool goesBack = direction == MoveDirection::Left || direction == MoveDirection::Up;
  int index = goesBack                                   ? currentIndex - columns
              : currentIndex / columns == last / columns ? currentIndex
                                                         : std::min(currentIndex + columns, last);
  if (index < 0 || (!goesBack && index <= currentIndex)) {
    auto& beyond = index < 0 ? _selectableBeforeStart : _selectableAfterEnd;
    if (beyond) beyond->Select();
    return;
  }
  if (index != _pendingIndex) SelectCell(index);
}

void LuiLoopScrollRectNavigation::SelectCell(int index) {
  CancelSelection();
  if (SelectIfVisible(index)) return;
  _pendingIndex = index;
  List().ScrollToCell(index, _scrollDuration, _viewportPadding);
  _selectCell = StartRoutine(SelectCellWhenVisible(index));
}

bool LuiLoopScrollRectNavigation::SelectIfVisible(int index) const {
  auto* cell = List().CellAt(index);
  if (!cell || !cell->IsActive()) return false;
  constexpr float Tolerance = 0.5f;
  Rect view = List().View().Area(), box = LayoutRect::Of(*cell)->AreaIn(List().View());
  float margin = _viewportPadding - Tolerance;
  bool isVisible = List().IsVertical ? box.min.y >= view.min.y + margin && box.max.y <= view.max.y - margin
                                     : box.min.x >= view.min.x + margin && box.max.x <= view.max.x - margin;
  auto* selectable = cell->FindInChildren<Selectable>();
  if (!isVisible || !selectable) return false;
  selectable->Select();
  return true;
}

// The list may have become shorter meanwhile, and its ends give no room for a margin.
Routine LuiLoopScrollRectNavigation::SelectCellWhenVisible(int index) {
  double end = GameClock.realNow + _scrollDuration + 0.1;
  while (index < List().Total() && !SelectIfVisible(index)) {
    if (GameClock.realNow > end) {
      if (auto* cell = List().CellAt(index))
        if (auto* selectable = cell->FindInChildren<Selectable>()) selectable->Select();
      break;
    }
    co_await NextFrame();
  }
  _pendingIndex = -1;
}

void LuiLoopScrollRectNavigation::CancelSelection() {
  StopRoutine(_selectCell);
  _pendingIndex = -1;
}

void LuiLoopScrollRectNavigation::OnCellSelected(int index) {
  if (_pendingIndex >= 0 && _pendingIndex != index) CancelSelection();
}

void LuiLoopScrollRectCellNavigation::OnMove(MoveEvent& event) {
  auto* button = Find<Selectable>();
  bool isSideways = event.Direction == MoveDirection::Left || event.Direction == MoveDirection::Right;
  if (button && button->IsInteractable) {
    auto mode = button->Navigation.Mode;
    if (mode == (isSideways ? NavigationMode::Horizontal : NavigationMode::Vertical)) return;
    if (auto* navigation = Navigation()) navigation->OnMove(Index, event.Direction);
  }
  event.IsUsed = true;
}

void LuiLoopScrollRectCellNavigation::OnSelect() {
  if (auto* navigation = Navigation()) navigation->OnCellSelected(Index);
}

// Plain scroll views.

void LuiScrollRectNavigation::OnCellSelected(const LayoutRect& cell) {
  auto& scroll = Get<ScrollView>();
  scroll.Stop();
  Ui::Current().Layout();
  const auto& view = scroll.View();
  Rect seen = view.Area(), box = cell.AreaIn(view), content = scroll.Content->AreaIn(view);
  auto way = [&](float Vec2::* axis) {
    float begin = seen.min.*axis + _viewportPadding, end = seen.max.*axis - _viewportPadding;
    float delta = box.min.*axis < begin ? begin - box.min.*axis : std::min(0.f, end - box.max.*axis);
    if (scroll.Movement == ScrollMovement::Unrestricted) return delta;
    float most = seen.min.*axis - content.min.*axis, least = seen.max.*axis - content.max.*axis;
    return least >= most ? 0 : std::clamp(delta, least, most);
  };
  Vec2 delta{scroll.IsHorizontal ? way(&Vec2::x) : 0, scroll.IsVertical ? way(&Vec2::y) : 0};
  if (delta != Vec2()) scroll.GlideBy(delta, _scrollDuration);
}

void LuiScrollRectCellNavigation::OnSelect() {
  auto* selectable = Find<Selectable>();
  auto* navigation = Owner().FindInParents<LuiScrollRectNavigation>();
  if (!selectable || !selectable->IsUsable() || !navigation) return;
  navigation->OnCellSelected(OverriddenCellObject ? *OverriddenCellObject : selectable->OwnRect());
}

}  // namespace game
