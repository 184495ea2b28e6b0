#pragma once

#include <array>
#include <optional>

#include "engine/vec.h"

namespace engine {

enum class CapsuleDirection { Vertical, Horizontal };

// A filled convex area in the world: up to eight points, thickened by a radius. One point is a circle, two
// are a capsule.
struct Shape {
  std::array<Vec2, 8> Points;
  int Count = 0;
  float Radius = 0;

  static Shape Circle(Vec2 center, float radius) { return {{center}, 1, radius}; }
  static Shape Capsule(Vec2 center, Vec2 size, CapsuleDirection direction);
  static Shape Box(Rect area);

  Shape Placed(const Transform& place) const;  // the radius stays
  Rect Bounds() const;
  bool IsFinite() const;
};

bool Touches(const Shape& a, const Shape& b);

struct Touch {
  float Part;  // of the way that was gone before
  Vec2 Point;
};
// Where the moving shape first touches the target: at once when it does already.
std::optional<Touch> Sweep(const Shape& moving, Vec2 way, const Shape& target);

}  // namespace engine
