#pragma once

#include <memory>
#include <vector>

#include "engine/physics/shape.h"
#include "engine/scene_object.h"
#include "engine/tiles/room_map.h"

namespace engine {

class Body;
struct LiveCollider;

// An area on its object's layer that others meet: solid to bodies, or a trigger that only tells who is
// inside. It follows its object's position, rotation and scale.
class Collider : public Component {
 public:
  AUTHORED(Component, IsTrigger, Offset)

  bool IsTrigger = false;
  Vec2 Offset;
  void Reshape();  // after a change of its fields; it notices by itself that its object moved

  Vec2 Center() const { return Owner().Place().Point(Offset); }
  Rect Bounds() const;  // in the world

  Collider();
  ~Collider() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnMoved() override { Reshape(); }
  void OnParentChanged() override { Settle(); }

  // Its convex pieces, and the closed lines that bodies slide along in place of them, if it has any: around
  // filled areas counter-clockwise.
  virtual void AddShapes(const Transform& place, std::vector<Shape>& shapes) const = 0;
  virtual std::vector<std::vector<Vec2>> Outlines() const { return {}; }

 private:
  friend class Body;
  friend class Physics;
  friend struct Contact;
  std::unique_ptr<LiveCollider> _live;  // while others can meet it
  bool _isOn = false;
  void Settle();  // goes live or ceases to be, whichever is due
};

class CircleCollider : public Collider {
 public:
  AUTHORED(Collider, Radius)
  float Radius = 0.5f;
  void AddShapes(const Transform& place, std::vector<Shape>& shapes) const override;
};

class BoxCollider : public Collider {
 public:
  AUTHORED(Collider, Size)
  Vec2 Size{1, 1};
  void AddShapes(const Transform& place, std::vector<Shape>& shapes) const override;
};

class CapsuleCollider : public Collider {
 public:
  AUTHORED(Collider, Size, Direction)
  Vec2 Size{0.5f, 1};
  CapsuleDirection Direction = CapsuleDirection::Vertical;
  void AddShapes(const Transform& place, std::vector<Shape>& shapes) const override;
};

class PolygonCollider : public Collider {
 public:
  AUTHORED(Collider, Points)
  std::vector<Vec2> Points;  // in order; the outline may bend inwards, but not cross itself
  void AddShapes(const Transform& place, std::vector<Shape>& shapes) const override;
};

// The tiles of some kinds of a room, filled.
class TileCollider : public Collider {
 public:
  AUTHORED(Collider, Map, Kinds)
  Ref<RoomMap> Map;
  std::vector<TileKind> Kinds;
  void AddShapes(const Transform& place, std::vector<Shape>& shapes) const override;
  std::vector<std::vector<Vec2>> Outlines() const override;
};

}  // namespace engine
