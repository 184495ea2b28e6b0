/*
 * Describes each kind of collider as convex shapes in the world, and decides when a collider takes
 * part in the simulation. Changes of state, parent or body all lead to Settle, which compares what
 * should be with what is. Moves and changed fields only mark a live collider as stale, and Physics
 * refreshes its tree before it relies on the shapes.
 */
#include "engine/physics/collider.h"

#include "engine/physics/physics.h"
#include "engine/physics/shape_tree.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(CircleCollider);
REGISTER_TYPE(BoxCollider);
REGISTER_TYPE(CapsuleCollider);
REGISTER_TYPE(PolygonCollider);
REGISTER_TYPE(TileCollider);

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::OnEnabled() {
  _isOn = true;
  Owner().TellMoves();
  Settle();
}

void Collider::OnDisabled() {
  _isOn = false;
  Settle();
}

// May be called at any time, and does nothing when all is as it should be. A collider whose body
// changed is removed and added again, which gives it a new use number, so that its contacts count
// as new ones.
void Collider::Settle() {
  Body* body = Owner().FindInParents<Body>();
  bool shouldLive = _isOn && Physics::Exists() && (!body || body->IsActiveAndEnabled());
  if (_live && (!shouldLive || body != _live->body)) Physics::Current().Remove(*this);
  if (!_live && shouldLive) Physics::Current().Add(*this, body);
}

void Collider::Reshape() {
  if (_live) Physics::Current().MarkStale(*this);
}

// Worked out from the object's present place, so it doesn't need a live collider. Without any
// shape it is a single point, the center.
Rect Collider::Bounds() const {
  std::vector<Shape> shapes;
  AddShapes(Owner().Place(), shapes);
  if (shapes.empty()) return {Center(), Center()};
  Rect bounds = shapes[0].Bounds();
  for (const auto& shape : shapes) {
    Rect other = shape.Bounds();
    bounds = {Min(bounds.min, other.min), Max(bounds.max, other.max)};
  }
  return bounds;
}

void CircleCollider::AddShapes(const Transform& place, std::vector<Shape>& shapes) const {
  // A circle stays a circle under uneven scale and takes the larger one: radius 0.5 scaled by 2
  // and 1 becomes 1.
  float scale = std::max(place.right.Length(), place.up.Length());
  if (Radius * scale > 0) shapes.push_back(Shape::Circle(place.Point(Offset), Radius * scale));
}

void BoxCollider::AddShapes(const Transform& place, std::vector<Shape>& shapes) const {
  if (Size.x * Size.y * Cross(place.right, place.up) != 0)
    shapes.push_back(Shape::Box({Offset - Size / 2, Offset + Size / 2}).Placed(place));
}

// Its ends stay round, whatever the scale.
void CapsuleCollider::AddShapes(const Transform& place, std::vector<Shape>& shapes) const {
  Vec2 scale{place.right.Length(), place.up.Length()};
  // Also keeps the divisions below from dividing by zero.
  if (Size.x * Size.y * scale.x * scale.y == 0) return;
  // The scale is taken out of the axes and put into the size instead: a size of 0.5 by 1 scaled by
  // 1 and 3 becomes a capsule of 0.5 by 3.
  Transform turn{place.right / scale.x, place.up / scale.y, place.Point(Offset)};
  shapes.push_back(Shape::Capsule({}, Size * scale, Direction).Placed(turn));
}

namespace {
// For corners in counter-clockwise order; a point on the border counts as inside.
bool IsInside(Vec2 point, Vec2 a, Vec2 b, Vec2 c) {
  return Cross(b - a, point - a) >= 0 && Cross(c - b, point - b) >= 0 && Cross(a - c, point - c) >= 0;
}

// Cuts off one corner after another that holds no other.
std::vector<Shape> Triangles(std::vector<Vec2> outline) {
  std::vector<Shape> triangles;
  while (outline.size() >= 3) {
    size_t count = outline.size(), corner = 0;
    for (; corner < count; ++corner) {
      Vec2 a = outline[(corner + count - 1) % count], b = outline[corner], c = outline[(corner + 1) % count];
      // In a counter-clockwise outline a positive cross product is a corner that bends outwards.
      // One that bends inwards, or is straight, can't be cut off.
      bool isFree = Cross(b - a, c - b) > 0;
      for (Vec2 point : outline)
        isFree &= point == a || point == b || point == c || !IsInside(point, a, b, c);
      if (!isFree) continue;
      triangles.push_back({{a, b, c}, 3, 0});
      break;
    }
    if (corner == count) break;  // only points on one line are left
    outline.erase(outline.begin() + corner);
  }
  return triangles;
}
}  // namespace

void PolygonCollider::AddShapes(const Transform& place, std::vector<Shape>& shapes) const {
  // Twice the signed area, negative for a clockwise outline. Triangles relies on counter-clockwise
  // order, so such an outline is reversed.
  float area = 0;
  for (size_t i = 0; i < Points.size(); ++i) area += Cross(Points[i], Points[(i + 1) % Points.size()]);
  auto outline = Points;
  if (area < 0) std::reverse(outline.begin(), outline.end());
  for (Vec2& point : outline) point += Offset;
  if (Cross(place.right, place.up) == 0) return;
  for (const Shape& triangle : Triangles(std::move(outline))) shapes.push_back(triangle.Placed(place));
}

void TileCollider::AddShapes(const Transform& place, std::vector<Shape>& shapes) const {
  if (!Map || Cross(place.right, place.up) == 0) return;
  for (const Rect& area : Map->Areas(Kinds))
    shapes.push_back(Shape::Box({area.min + Offset, area.max + Offset}).Placed(place));
}

// Only the offset is applied here, not the object's place as in AddShapes.
std::vector<std::vector<Vec2>> TileCollider::Outlines() const {
  if (!Map) return {};
  auto outlines = Map->Outlines(Kinds);
  for (auto& outline : outlines)
    for (Vec2& point : outline) point += Offset;
  return outlines;
}

}  // namespace engine
