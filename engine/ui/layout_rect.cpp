#include "engine/ui/layout_rect.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/ui/ui_canvas.h"

namespace engine {

// Where an element was laid out follows from its fields. A copy that took it over would hold it for a place
// that somebody chose.
template <>
void Registered<LayoutRect>::CopyFrom(const AuthoredObject& original, TemplateCopier& copier) {
  const auto& from = static_cast<const LayoutRect&>(original);
  copier.CopyFields<LayoutRect>(from, *this);
  bool isLaidOut = from.Parent() && (from.HasStarted() || from.CurrentSize() != Vec2());
  if (isLaidOut) Owner().SetLocalPosition({});
}

static const AuthoredType& LayoutRectType = RegisterType<LayoutRect>("LayoutRect");

namespace {
float& On(int axis, Vec2& value) { return axis == 0 ? value.x : value.y; }
float On(int axis, const Vec2& value) { return axis == 0 ? value.x : value.y; }
bool Covers(FitsContent fits, int axis) { return static_cast<int>(fits) & 1 << axis; }
}  // namespace

void ReadAuthored(AuthoredValue value, Anchor& field, TemplateLoader& loader) {
  if (value.IsRecord()) return loader.ReadRecord(value, field);
  const std::string& name = value.Text();
  if (auto alignment = ValueNamed<Alignment>(name)) {
    field.Min = field.Max = field.Pivot = PartOf(*alignment);
    return;
  }
  static const std::pair<std::string_view, Anchor> Spanning[] = {
      {"Fill", {{0, 0}, {1, 1}}},
      {"TopRow", {{0, 1}, {1, 1}, {0.5f, 1}}},
      {"MiddleRow", {{0, 0.5f}, {1, 0.5f}}},
      {"BottomRow", {{0, 0}, {1, 0}, {0.5f, 0}}},
      {"LeftColumn", {{0, 0}, {0, 1}, {0, 0.5f}}},
      {"CenterColumn", {{0.5f, 0}, {0.5f, 1}}},
      {"RightColumn", {{1, 0}, {1, 1}, {1, 0.5f}}},
  };
  for (auto& [known, anchor] : Spanning)
    if (name == known) return void(field = anchor);
  throw ContentError("'" + name + "' is no anchor, as 'TopLeft', 'TopRow', 'LeftColumn' or 'Fill' are");
}

LayoutRect* LayoutRect::Of(const SceneObject& object) {
  for (auto& component : object.Components())
    if (&component->Type() == &LayoutRectType) return static_cast<LayoutRect*>(component.get());
  return nullptr;
}

LayoutRect* LayoutRect::Parent() const {
  auto* above = Owner().Parent();
  return above ? Of(*above) : nullptr;
}

UiCanvas& LayoutRect::Canvas() const {
  auto* canvas = Owner().FindInParents<UiCanvas>();
  if (!canvas) throw OperationInvalid("'" + Name() + "' is on no canvas");
  return *canvas;
}

void LayoutRect::SetWidth(float width) {
  auto* parent = Parent();
  Size.x = width - (parent ? (Anchor.Max.x - Anchor.Min.x) * parent->_size.x : 0);
}
void LayoutRect::SetHeight(float height) {
  auto* parent = Parent();
  Size.y = height - (parent ? (Anchor.Max.y - Anchor.Min.y) * parent->_size.y : 0);
}

Rect LayoutRect::Area() const {
  Vec2 corner = -(Anchor.Pivot * _size);
  return {corner, corner + _size};
}

Rect LayoutRect::AreaIn(const LayoutRect& other) const {
  Rect area = Area();
  Vec2 corners[] = {area.min, area.max, {area.min.x, area.max.y}, {area.max.x, area.min.y}};
  for (Vec2& corner : corners) corner = other.Owner().Place().InversePoint(Owner().Place().Point(corner));
  return {Min(Min(corners[0], corners[1]), Min(corners[2], corners[3])),
          Max(Max(corners[0], corners[1]), Max(corners[2], corners[3]))};
}

Vec2 LayoutRect::ToScreen(Vec2 point) const {
  return Canvas().ToScreen().Point(Owner().Place().Point(point));
}
Vec2 LayoutRect::FromScreen(Vec2 pixel) const {
  return Owner().Place().InversePoint(Canvas().ToScreen().InversePoint(pixel));
}
bool LayoutRect::ContainsOnScreen(Vec2 pixel) const { return Area().Contains(FromScreen(pixel)); }

bool LayoutRect::IsUsable() const {
  if (!Owner().IsActive()) return false;
  for (auto* rect = this; rect; rect = rect->Parent()) {
    rect->FindParts();
    if (rect->_group && rect->_group->IsEnabled() && !rect->_group->IsInteractable) return false;
  }
  return true;
}

// A new element has its place at once, as far as what stands above has.
void LayoutRect::OnEnabled() {
  FindParts();
  auto* parent = Parent();
  for (int axis : {0, 1}) {
    Measure(axis);
    if (!_isDriven) Settle(axis, parent);
  }
  if (parent) Put(*parent);
}

// Whoever kept its place in the world means it.
void LayoutRect::OnParentChanged() {
  auto* parent = Parent();
  Vec2 now = Owner().LocalPosition();
  if (!parent || now == _placed) return;
  Position = now - Held(*parent);
  _placed = now;
}

// Where the pivot stands without Position.
Vec2 LayoutRect::Held(const LayoutRect& parent) const {
  const auto& [min, max, pivot] = Anchor;
  return parent.ContentShift + (min + (max - min) * pivot - parent.Anchor.Pivot) * parent._size;
}

void LayoutRect::FindParts() const {
  auto components = Owner().Components();
  if (std::exchange(_knownComponents, components.size()) == components.size()) return;
  _parts.clear();
  for (auto& component : components)
    if (auto* part = dynamic_cast<UiPart*>(component.get())) _parts.push_back(part);
  _group = Find<GroupFader>();
  _mask = Find<Mask>();
}

float LayoutRect::Wanted(int axis) const {
  return Covers(Fits, axis) ? On(axis, _preferred) : On(axis, Size);
}

void LayoutRect::Measure(int axis) {
  if (!Covers(Fits, axis)) return;
  float& preferred = On(axis, _preferred) = 0;
  for (auto* part : _parts)
    if (part->IsEnabled()) preferred = std::max(preferred, part->Preferred(axis));
}

void LayoutRect::Settle(int axis, const LayoutRect* parent) {
  if (!_isDriven) {
    bool isSpanning = parent && !Covers(Fits, axis);
    float span = isSpanning ? On(axis, Anchor.Max - Anchor.Min) * On(axis, parent->_size) : 0;
    On(axis, _size) = std::max(0.f, span + Wanted(axis));
  }
  for (auto* part : _parts)
    if (part->IsEnabled()) part->Arrange(axis);
}

void LayoutRect::Drive(int axis, float start, float size) {
  _isDriven = true;
  On(axis, _corner) = start;
  On(axis, _size) = size;
}

void LayoutRect::Put(const LayoutRect& parent) {
  Vec2 now = Owner().LocalPosition(), held = Held(parent);
  if (_isDriven) {
    _placed = parent.ContentShift - parent.Anchor.Pivot * parent._size + _corner + Anchor.Pivot * _size;
  } else {
    if (_isPlaced && now != _placed) Position += now - _placed;
    if (!_isPlaced && now != Vec2()) Position = now - held;  // it was put there when it was made
    _placed = held + Position;
  }
  _isPlaced = true;
  Owner().SetLocalPosition(_placed);
}

LayoutRect& UiPart::OwnRect() const {
  auto* rect = LayoutRect::Of(Owner());
  if (!rect) throw OperationInvalid("'" + Name() + "' has no LayoutRect");
  return *rect;
}

}  // namespace engine
