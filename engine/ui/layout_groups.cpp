#include "engine/ui/layout_groups.h"

#include <algorithm>
#include <cmath>

#include "engine/template.h"

namespace engine {

REGISTER_TYPE(RowLayout);
REGISTER_TYPE(ColumnLayout);
REGISTER_TYPE(GridLayout);

namespace {
float On(int axis, Vec2 value) { return axis == 0 ? value.x : value.y; }
}  // namespace

void ReadAuthored(AuthoredValue value, Padding& field, TemplateLoader&) {
  auto number = [&](size_t index) { return static_cast<float>(value.At(index).Number()); };
  if (value.IsNumber()) {
    auto all = static_cast<float>(value.Number());
    field = {all, all, all, all};
  } else if (value.IsList() && value.Size() == 2) {
    field = {number(0), number(1), number(0), number(1)};
  } else if (value.IsList() && value.Size() == 4) {
    field = {number(0), number(1), number(2), number(3)};
  } else {
    throw ContentError("expected one number, [sideways, above and below] or [left, top, right, bottom]");
  }
}

float LineLayout::Preferred(int axis) {
  float sum = -Spacing, most = 0;
  for (auto* child : OwnRect()._children) {
    if (child->IsFree) continue;
    sum += child->Wanted(axis) + Spacing;
    most = std::max(most, child->Wanted(axis));
  }
  return Edges(axis) + (axis == Along() ? std::max(0.f, sum) : most);
}

void LineLayout::Arrange(int axis) {
  auto& children = OwnRect()._children;
  float room = On(axis, OwnRect().CurrentSize()) - Edges(axis), part = On(axis, PartOf(Align));
  if (axis != Along()) {
    for (auto* child : children) {
      if (child->IsFree) continue;
      float size = Stretches ? room : child->Wanted(axis);
      child->Drive(axis, Begin(axis) + (room - size) * part, size);
    }
    return;
  }
  float left = room + Spacing, shares = 0;
  for (auto* child : children) {
    if (child->IsFree) continue;
    left -= child->Wanted(axis) + Spacing;
    shares += child->Grow;
  }
  float pen = Begin(axis) + (shares > 0 ? 0 : left * part);
  float top = pen + (shares > 0 ? room : room - left);  // a column begins there
  for (auto* child : children) {
    if (child->IsFree) continue;
    float size = child->Wanted(axis);
    if (shares > 0) size = std::max(0.f, size + left * child->Grow / shares);
    child->Drive(axis, axis == 0 ? pen : top - size, size);
    pen += size + Spacing;
    top -= size + Spacing;
  }
}

int GridLayout::CellsPerLine() const {
  if (PerLine > 0) return PerLine;
  int axis = FillsColumns ? 1 : 0;
  float room = On(axis, OwnRect().CurrentSize()) - Edges(axis) + On(axis, Spacing);
  return std::max(1, static_cast<int>(std::floor(room / (On(axis, CellSize) + On(axis, Spacing)) + 0.001f)));
}

void GridLayout::CountElements() {
  auto& children = OwnRect()._children;
  _present = static_cast<int>(std::ranges::count_if(children, [](auto* child) { return !child->IsFree; }));
}

int GridLayout::Lines() const {
  int count = std::max(Total, Skipped + _present), perLine = CellsPerLine();
  return (count + perLine - 1) / perLine;
}

float GridLayout::Length(int axis) const {
  bool isAlongLine = axis == (FillsColumns ? 1 : 0);
  int inLongestLine = std::min(CellsPerLine(), std::max(Total, Skipped + _present));
  auto cells = static_cast<float>(isAlongLine ? inLongestLine : Lines());
  return cells * On(axis, CellSize) + std::max(0.f, cells - 1) * On(axis, Spacing);
}

float GridLayout::Preferred(int axis) {
  CountElements();
  return Edges(axis) + Length(axis);
}

float GridLayout::CellStart(int axis, int index) const {
  int perLine = CellsPerLine(), inLine = index % perLine, line = index / perLine;
  auto place = static_cast<float>((axis == 0) == FillsColumns ? line : inLine);
  float room = On(axis, OwnRect().CurrentSize()) - Edges(axis) - Length(axis);
  float begin = Begin(axis) + std::max(0.f, room) * On(axis, PartOf(Align));
  float pitch = On(axis, CellSize) + On(axis, Spacing);
  return axis == 0 ? begin + place * pitch : begin + Length(axis) - On(axis, CellSize) - place * pitch;
}

Rect GridLayout::CellArea(int index) const {
  Vec2 corner = OwnRect().Area().min + Vec2{CellStart(0, index), CellStart(1, index)};
  return {corner, corner + CellSize};
}

void GridLayout::Arrange(int axis) {
  CountElements();
  int index = Skipped;
  for (auto* child : OwnRect()._children)
    if (!child->IsFree) child->Drive(axis, CellStart(axis, index++), On(axis, CellSize));
}

}  // namespace engine
