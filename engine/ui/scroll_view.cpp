#include "engine/ui/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/ui/ui.h"

namespace engine {

REGISTER_TYPE(ScrollView);
REGISTER_TYPE(RecyclingList);

namespace {
constexpr float Slowdown = 0.135f;  // what is left of the speed after a second
constexpr float Recoil = 14;        // how fast it comes back from beyond its ends
constexpr float SlowestSpeed = 3;
constexpr float WheelStep = 120;

float OutsideOnAxis(float viewBegin, float viewEnd, float begin, float end, float restsAt) {
  if (end - begin <= viewEnd - viewBegin)
    return viewBegin - begin + (viewEnd - viewBegin - (end - begin)) * restsAt;
  return begin > viewBegin ? viewBegin - begin : end < viewEnd ? viewEnd - end : 0;
}

float PartOnAxis(float viewBegin, float viewEnd, float begin, float end) {
  float hidden = (end - begin) - (viewEnd - viewBegin);
  return hidden > 0 ? (viewBegin - begin) / hidden : 0;
}
}  // namespace

void ScrollView::OnEnabled() {
  if (VerticalBar) VerticalBar->Changed += {this, &ScrollView::MoveVertically};
}

void ScrollView::OnDisabled() {
  if (VerticalBar) VerticalBar->Changed -= {this, &ScrollView::MoveVertically};
  _isDragged = false;
  Stop();
}

float ScrollView::Preferred(int axis) {
  return axis == 1 && Content ? std::min(Content->Wanted(axis), MaxHeight) : 0;
}

// The way back for a content that shows something beyond its ends; a small one rests where its pivot is.
Vec2 ScrollView::Outside() const {
  Rect view = View().Area(), content = Content->AreaIn(View());
  return Vec2{OutsideOnAxis(view.min.x, view.max.x, content.min.x, content.max.x, Content->Anchor.Pivot.x),
              OutsideOnAxis(view.min.y, view.max.y, content.min.y, content.max.y, Content->Anchor.Pivot.y)} *
         Freedom();
}

Vec2 ScrollView::NormalizedPosition() const {
  Rect view = View().Area(), content = Content->AreaIn(View());
  return {PartOnAxis(view.min.x, view.max.x, content.min.x, content.max.x),
          PartOnAxis(view.min.y, view.max.y, content.min.y, content.max.y)};
}

void ScrollView::SetHorizontalPosition(float part) {
  Stop();
  float hidden = Content->AreaIn(View()).Size().x - View().Area().Size().x;
  MoveBy({std::max(0.f, hidden) * (NormalizedPosition().x - part), 0});
}
void ScrollView::SetVerticalPosition(float part) {
  Stop();
  float hidden = Content->AreaIn(View()).Size().y - View().Area().Size().y;
  MoveBy({0, std::max(0.f, hidden) * (NormalizedPosition().y - part)});
}

void ScrollView::MoveBy(Vec2 way) {
  Content->Owner().SetLocalPosition(Content->Owner().LocalPosition() + way);
}

void ScrollView::GlideBy(Vec2 way, float seconds) {
  Stop();
  if (seconds <= 0) return MoveBy(way);
  _glide = way;
  _glideTime = seconds;
}

void ScrollView::Stop() {
  Velocity = {};
  _glideTime = 0;
}

void ScrollView::OnBeginDrag(PointerEvent&) {
  Stop();
  _isDragged = true;
}

void ScrollView::OnDrag(PointerEvent& event) {
  if (!_isDragged) return;
  Vec2 way =
      (View().FromScreen(event.Position) - View().FromScreen(event.Position - event.Delta)) * Freedom();
  if (Movement == ScrollMovement::Elastic) {  // the farther beyond its end, the harder it follows
    Vec2 size = Max(View().CurrentSize(), {1, 1}), outside = Outside();
    auto slack = [](float way, float outside, float size) {
      return way * outside < 0 ? way * std::max(0.f, 0.5f - std::abs(outside) / size) : way;
    };
    way = {slack(way.x, outside.x, size.x), slack(way.y, outside.y, size.y)};
  }
  MoveBy(way);
  if (Movement == ScrollMovement::Clamped) MoveBy(Outside());
}

void ScrollView::OnEndDrag(PointerEvent&) { _isDragged = false; }

void ScrollView::OnWheel(Vec2 turned) {
  Stop();
  Vec2 way = IsVertical ? Vec2{-turned.x, -turned.y} : Vec2{turned.y - turned.x, 0};
  MoveBy(way * WheelStep * Freedom());
  if (Movement != ScrollMovement::Unrestricted) MoveBy(Outside());
}

void ScrollView::OnLateUpdate() {
  float seconds = GameClock.realDelta;
  if (!Content || seconds <= 0) return;
  if (_isDragged) {
    constexpr float Adapting = 10;  // a finger that rests before it leaves gives no push
    Vec2 speed = (Content->Owner().LocalPosition() - _before) / seconds;
    Velocity = Lerp(Velocity, speed, std::min(1.f, seconds * Adapting));
  } else {
    MoveOn(seconds);
  }
  _before = Content->Owner().LocalPosition();
  ShowBar();
}

void ScrollView::MoveOn(float seconds) {
  if (_glideTime > 0) {
    float part = std::min(1.f, seconds / _glideTime);
    MoveBy(_glide * part);
    _glide = _glide * (1 - part);
    _glideTime -= seconds;
    return;
  }
  if (Velocity != Vec2()) {
    Velocity = Velocity * std::pow(Slowdown, seconds);
    if (Velocity.Length() < SlowestSpeed) Velocity = {};
    MoveBy(Velocity * seconds);
  }
  if (Movement == ScrollMovement::Unrestricted) return;
  Vec2 outside = Outside();
  constexpr float Unseen = 0.01f;
  if (outside.SquaredLength() < Unseen * Unseen) return;
  if (outside.x != 0) Velocity.x = 0;
  if (outside.y != 0) Velocity.y = 0;
  bool isNear = outside.SquaredLength() < 1 || Movement == ScrollMovement::Clamped;
  MoveBy(isNear ? outside : outside * (1 - std::exp(-Recoil * seconds)));
}

void ScrollView::ShowBar() {
  if (!VerticalBar) return;
  float view = View().CurrentSize().y;
  float content = Content->Owner().IsActive() ? Content->CurrentSize().y : 0;
  VerticalBar->Owner().SetActive(content > view + 1);
  VerticalBar->HandleShare = content > view ? std::max(view / content, 0.08f) : 1;
  VerticalBar->SetSilently(NormalizedPosition().y);
}

// The list.

GridLayout& RecyclingList::Grid() const {
  auto* grid = Content ? Content->Find<GridLayout>() : nullptr;
  if (!grid) throw OperationInvalid("the content of the list '" + Name() + "' needs a GridLayout");
  return *grid;
}

void RecyclingList::SetTotal(int total) {
  _total = std::max(0, total);
  Grid().Total = _total;
  while (!_cells.empty() && _first + static_cast<int>(_cells.size()) > _total) Return(_cells.size() - 1);
}

void RecyclingList::RefillFrom(int index, float offset) {
  ReturnAll();
  Stop();
  Ui::Current().Layout();
  if (_total == 0) return;
  Rect cell = Grid().CellArea(std::clamp(index, 0, _total - 1)), view = View().Area();
  Vec2 corner = View().Owner().Place().InversePoint(Content->Owner().Place().Point({cell.min.x, cell.max.y}));
  const auto& padding = Grid().Padding;
  MoveBy(Vec2{view.min.x + padding.Left - offset - corner.x, view.max.y - padding.Top + offset - corner.y} *
         Freedom());
  MoveBy(Outside());
  Fill();
}

void RecyclingList::RefreshCells() {
  for (size_t i = 0; i < _cells.size(); ++i)
    if (_cells[i]) Data->ProvideData(*_cells[i], _first + static_cast<int>(i));
}

void RecyclingList::ScrollToCell(int index, float seconds, float margin) {
  if (index < 0 || index >= _total) return;
  Transform toView = View().Owner().Place();
  Rect cell = Grid().CellArea(index), view = View().Area();
  auto inView = [&](Vec2 corner) { return toView.InversePoint(Content->Owner().Place().Point(corner)); };
  Vec2 room{margin, margin}, min = inView(cell.min) - room, max = inView(cell.max) + room;
  Vec2 way = Max(view.min - min, {}) + Min(view.max - max, {});
  GlideBy(way * Freedom(), seconds);
}

SceneObject* RecyclingList::CellAt(int index) const {
  int place = index - _first;
  return place >= 0 && place < static_cast<int>(_cells.size()) ? _cells[place].Get() : nullptr;
}

void RecyclingList::OnLateUpdate() {
  ScrollView::OnLateUpdate();
  if (Content && Cells && Data) Fill();
}

void RecyclingList::Return(size_t place) {
  auto cell = _cells[place];
  _cells.erase(_cells.begin() + static_cast<std::ptrdiff_t>(place));
  if (place == 0) ++_first;
  if (cell && Cells) Cells->ReturnObject(*cell);
}

void RecyclingList::ReturnAll() {
  while (!_cells.empty()) Return(_cells.size() - 1);
}

// Whole lines come and go. Those that go come first, so that their cells can be used again.
void RecyclingList::Fill() {
  auto& grid = Grid();
  int perLine = grid.CellsPerLine(), axis = grid.FillsColumns ? 0 : 1;
  Rect view = View().AreaIn(*Content), first = grid.CellArea(0);
  float spacing = axis == 0 ? grid.Spacing.x : grid.Spacing.y;
  float pitch = spacing + (axis == 0 ? grid.CellSize.x : grid.CellSize.y);
  float begin = axis == 0 ? view.min.x - first.min.x : first.max.y - view.max.y;
  float length = axis == 0 ? view.Size().x : view.Size().y;
  int from = std::clamp(static_cast<int>(std::floor((begin + spacing) / pitch)) * perLine, 0, _total);
  int to = std::clamp((static_cast<int>(std::floor((begin + length) / pitch)) + 1) * perLine, from, _total);

  if (_first >= to || _first + static_cast<int>(_cells.size()) <= from) ReturnAll();
  while (!_cells.empty() && _first < from) Return(0);
  while (_first + static_cast<int>(_cells.size()) > to && !_cells.empty()) Return(_cells.size() - 1);
  if (_cells.empty()) _first = from;

  auto take = [&](int index, bool isFirst) {
    auto& cell = Cells->GetObject(index);
    cell.SetParent(&Content->Owner());
    cell.SetSiblingIndex(isFirst ? 0 : static_cast<int>(Content->Owner().Children().size()));
    _cells.insert(isFirst ? _cells.begin() : _cells.end(), &cell);
    if (isFirst) --_first;
    Data->ProvideData(cell, index);
  };
  while (_first > from) take(_first - 1, true);
  while (_first + static_cast<int>(_cells.size()) < to) take(_first + static_cast<int>(_cells.size()), false);
  grid.Skipped = _first;
}

}  // namespace engine
