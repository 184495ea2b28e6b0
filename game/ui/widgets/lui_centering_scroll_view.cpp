#include "game/ui/widgets/lui_centering_scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/template.h"
#include "engine/ui/ui.h"
#include "game/core/misc_math.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiCenteringScrollView, ScrollView);

void LuiCenteringScrollView::OnCreated() {
  _scrollRect = Find<ScrollView>();
  auto& content = _scrollRect->Content->Owner();
  if (_axis == ScrollAxis::Horizontal)
    _layoutGroup = content.Find<RowLayout>();
  else
    _layoutGroup = content.Find<ColumnLayout>();
  if (_layoutGroup) _initialPadding = _layoutGroup->Padding;
}

void LuiCenteringScrollView::OnEnabled() {
  RefreshEdgePadding();
  if (_snapOnEnable) InitializeScrollPosition(_initialCenteredIndex);
}

void LuiCenteringScrollView::OnDisabled() {
  StopRoutine(_waitForVelocity);
  StopRoutine(_snap);
}

std::vector<LayoutRect*> LuiCenteringScrollView::ActiveChildren() const {
  std::vector<LayoutRect*> children;
  for (auto& child : _scrollRect->Content->Owner().Children())
    if (auto* rect = LayoutRect::Of(*child); rect && child->IsActive()) children.push_back(rect);
  return children;
}

float LuiCenteringScrollView::FromMiddle(const LayoutRect& child) const {
  const auto& view = _scrollRect->View();
  return Along(child.AreaIn(view).Center() - view.Area().Center());
}

float LuiCenteringScrollView::Hidden() const {
  const auto& view = _scrollRect->View();
  return Along(_scrollRect->Content->AreaIn(view).Size() - view.Area().Size());
}

void LuiCenteringScrollView::SetPosition(float part) {
  if (_axis == ScrollAxis::Horizontal)
    _scrollRect->SetHorizontalPosition(part);
  else
    _scrollRect->SetVerticalPosition(part);
}

void LuiCenteringScrollView::RefreshEdgePadding() {
  auto children = ActiveChildren();
  if (!_autoAdjustEdgePadding || !_layoutGroup || children.empty()) return;
  float half = Along(_scrollRect->View().CurrentSize()) / 2;
  auto room = [&](LayoutRect* child) {
    return std::max(0.f, std::nearbyint(half - Along(child->CurrentSize()) / 2));
  };
  auto& padding = _layoutGroup->Padding;
  if (_axis == ScrollAxis::Horizontal) {
    padding.Left = _initialPadding.Left + room(children.front());
    padding.Right = _initialPadding.Right + room(children.back());
  } else {
    padding.Top = _initialPadding.Top + room(children.front());
    padding.Bottom = _initialPadding.Bottom + room(children.back());
  }
  Ui::Current().Layout();
}

// Centring.

void LuiCenteringScrollView::InitializeScrollPosition(int initialCenteredIndex) {
  StartRoutine(CenterAtEndOfFrame(initialCenteredIndex));
}
Routine LuiCenteringScrollView::CenterAtEndOfFrame(int index) {
  co_await EndOfFrame();
  CenterOnIndex(index, false);
}

void LuiCenteringScrollView::CenterOnIndex(int index, bool animated) {
  StopRoutine(_waitForVelocity);
  auto children = ActiveChildren();
  if (index >= 0 && index < static_cast<int>(children.size()))
    CenterOnChild(*children[index], index, animated);
}

void LuiCenteringScrollView::CenterOnChild(LayoutRect& child, int index, bool animated) {
  RefreshEdgePadding();
  bool scrolls = _axis == ScrollAxis::Horizontal ? _scrollRect->IsHorizontal : _scrollRect->IsVertical;
  if (!scrolls || Hidden() <= 0) return;
  float distance = FromMiddle(child), target = std::clamp(Position() + distance / Hidden(), 0.f, 1.f);
  StopRoutine(_snap);
  _scrollRect->Stop();
  float duration = std::min(_snapDuration, _snapDuration * std::abs(distance));
  if (animated && duration > 0) {
    _snap = StartRoutine(SnapTo(target, duration, &child, index));
  } else {
    SetPosition(target);
    Rest(&child, index);
  }
}

void LuiCenteringScrollView::Rest(const Ref<LayoutRect>& child, int index) {
  _currentCenteredChild = child;
  _currentCenteredIndex = index;
}

Routine LuiCenteringScrollView::SnapTo(float target, float duration, Ref<LayoutRect> child, int index) {
  float start = Position();
  for (float elapsed = 0; elapsed < duration; elapsed += GameClock.realDelta) {
    SetPosition(Lerp(start, target, std::clamp(MiscMath::EaseOutExpo(elapsed / duration), 0.f, 1.f)));
    co_await NextFrame();
  }
  SetPosition(target);
  Rest(child, index);
  SnapEnded.Invoke();
}

// Drags.

void LuiCenteringScrollView::OnBeginDrag(PointerEvent&) {
  StopRoutine(_waitForVelocity);
  StopRoutine(_snap);
  DragBegun.Invoke();
}

void LuiCenteringScrollView::OnEndDrag(PointerEvent&) {
  StopRoutine(_waitForVelocity);
  _waitForVelocity = StartRoutine(WaitForVelocityThenSnap());
}

Routine LuiCenteringScrollView::WaitForVelocityThenSnap() {
  do co_await NextFrame();
  while (std::abs(Along(_scrollRect->Velocity)) > _snapVelocityThreshold);
  int target = DragTarget();
  auto children = ActiveChildren();
  if (target < 0 || target >= static_cast<int>(children.size())) co_return;
  CenterOnChild(*children[target], target, true);
  DragEnded.Invoke(target);
}

void LuiCenteringScrollView::OnWheel(Vec2 turned) {
  int count = static_cast<int>(ActiveChildren().size());
  int target =
      std::clamp(_currentCenteredIndex + (turned.y - turned.x < 0 ? 1 : -1), 0, std::max(0, count - 1));
  DragBegun.Invoke();
  CenterOnIndex(target, true);
  DragEnded.Invoke(target);
}

// A long way leads to the child that is nearest, a short one to a neighbour if it was long enough.
int LuiCenteringScrollView::DragTarget() const {
  auto children = ActiveChildren();
  auto distance = [this](LayoutRect* child) { return std::abs(FromMiddle(*child)); };
  int closest = static_cast<int>(std::ranges::min_element(children, {}, distance) - children.begin());
  int current = _currentCenteredIndex, count = static_cast<int>(children.size());
  if (current < 0 || current >= count)
    current = static_cast<int>(std::ranges::find(children, _currentCenteredChild.Get()) - children.begin());
  if (current == count || std::abs(closest - current) > 1) return closest;

  float offset = FromMiddle(*children[current]);
  for (int neighbour : {current - 1, current + 1}) {
    if (neighbour < 0 || neighbour >= count) continue;
    float between = FromMiddle(*children[neighbour]) - offset;
    bool isAhead = between * offset < 0;
    if (isAhead && std::abs(offset) >= std::abs(between) * _moveToOtherElementThreshold) return neighbour;
  }
  return current;
}

}  // namespace game
