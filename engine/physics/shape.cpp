/*
 * Builds convex shapes and tells whether two of them touch, or when a moving one first does. Each
 * is a core of points thickened by a radius, so the tests measure between the cores with Box2D and
 * then allow for the radii. Sweep repeats that measurement along the way.
 */
#include "engine/physics/shape.h"

#include <box2d/b2_distance.h>

#include <algorithm>

namespace engine {

namespace {
struct Nearest {
  float distance;  // between the cores, without their radii
  Vec2 onA, onB;
};

// Box2D keeps only pointers to the points, so the arrays have to live until b2Distance is done.
// Cores that overlap are 0 apart.
Nearest NearestPoints(const Shape& a, const Shape& b, Vec2 offsetOfA = {}) {
  b2Vec2 pointsOfA[8], pointsOfB[8];
  for (int i = 0; i < a.Count; ++i) pointsOfA[i].Set(a.Points[i].x, a.Points[i].y);
  for (int i = 0; i < b.Count; ++i) pointsOfB[i].Set(b.Points[i].x, b.Points[i].y);
  b2DistanceInput input;
  input.proxyA.Set(pointsOfA, a.Count, 0);
  input.proxyB.Set(pointsOfB, b.Count, 0);
  input.transformA.Set({offsetOfA.x, offsetOfA.y}, 0);
  input.transformB.SetIdentity();
  input.useRadii = false;
  b2SimplexCache cache;
  cache.count = 0;
  b2DistanceOutput output;
  b2Distance(&output, &cache, &input);
  return {output.distance, {output.pointA.x, output.pointA.y}, {output.pointB.x, output.pointB.y}};
}
}  // namespace

Shape Shape::Capsule(Vec2 center, Vec2 size, CapsuleDirection direction) {
  bool isVertical = direction == CapsuleDirection::Vertical;
  float thickness = isVertical ? size.x : size.y, length = isVertical ? size.y : size.x;
  if (length <= thickness) return Circle(center, thickness / 2);
  // A vertical size of 2 by 6 gives radius 1 and points 2 above and below the center.
  float toEnd = (length - thickness) / 2;
  Vec2 end = isVertical ? Vec2{0, toEnd} : Vec2{toEnd, 0};
  return {{center - end, center + end}, 2, thickness / 2};
}

Shape Shape::Box(Rect area) {
  return {{area.min, Vec2{area.max.x, area.min.y}, area.max, Vec2{area.min.x, area.max.y}}, 4, 0};
}

Shape Shape::Placed(const Transform& place) const {
  Shape placed = *this;
  for (int i = 0; i < Count; ++i) placed.Points[i] = place.Point(Points[i]);
  return placed;
}

Rect Shape::Bounds() const {
  Rect bounds{Points[0], Points[0]};
  for (int i = 1; i < Count; ++i) bounds = {Min(bounds.min, Points[i]), Max(bounds.max, Points[i])};
  return {bounds.min - Vec2{Radius, Radius}, bounds.max + Vec2{Radius, Radius}};
}

bool Shape::IsFinite() const {
  return std::isfinite(Radius) &&
         std::all_of(Points.begin(), Points.begin() + Count, [](Vec2 point) { return point.IsFinite(); });
}

bool Touches(const Shape& a, const Shape& b) {
  float reach = a.Radius + b.Radius;
  if (a.Count == 1 && b.Count == 1) return (a.Points[0] - b.Points[0]).SquaredLength() <= reach * reach;
  return NearestPoints(a, b).distance <= reach;
}

// Steps as far as the gap allows until there is none.
std::optional<Touch> Sweep(const Shape& moving, Vec2 way, const Shape& target) {
  constexpr float Touching = 1e-4f;
  float length = way.Length(), reach = moving.Radius + target.Radius, gone = 0;
  // The way must have a length, as it is divided by here. Take circles of radius 1 with centers 5
  // apart and a way of 10 towards the target: the gap is 3, the next step finds 0, and the part is
  // 0.3.
  Vec2 direction = way / length;
  for (int step = 0; step < 50; ++step) {
    auto nearest = NearestPoints(moving, target, direction * gone);
    float gap = nearest.distance - reach;
    Vec2 toTarget = (nearest.onB - nearest.onA).Normalized();
    if (gap <= Touching) return Touch{gone / length, nearest.onB - toTarget * target.Radius};
    float approach = Dot(direction, toTarget);
    // Nothing can touch before gap / approach is gone, so if that is more than what is left, it is
    // a miss.
    if (approach <= 0 || gap > (length - gone) * approach) return {};
    gone += gap / approach;
  }
  return {};  // it slips by
}

}  // namespace engine
