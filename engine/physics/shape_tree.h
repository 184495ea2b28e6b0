#pragma once

#include <box2d/b2_dynamic_tree.h>

#include <algorithm>
#include <vector>

#include "engine/physics/collider.h"

class b2Body;
class b2Fixture;

namespace engine {

// What the simulation knows of a collider that others can meet.
struct LiveCollider {
  struct Piece {
    LiveCollider* collider;
    Shape shape;
    Rect bounds;
    int32_t proxy;
  };

  Collider& collider;
  uint64_t
      use;     // another number each time it goes live, so that a pooled one is not taken for its former self
  Body* body;  // that it is a part of
  bool isTrigger = false;
  int layer = 0;  // in this step
  std::vector<Piece> pieces;
  bool isStale = false;  // its pieces are to be made anew
  bool hasMoved = true;  // since the solver looked

  // Only of solid ones.
  b2Body* anchor = nullptr;  // its own, where it is no part of a body
  std::vector<b2Fixture*> fixtures;
  Transform placeInBody;

  bool IsOneWith(const LiveCollider& other) const {
    return &collider.Owner() == &other.collider.Owner() || (body && body == other.body);
  }
};

using ColliderPair = std::pair<LiveCollider*, LiveCollider*>;

// Finds live colliders by their place.
class ShapeTree {
 public:
  using Piece = LiveCollider::Piece;

  void Add(LiveCollider& collider);
  void Remove(LiveCollider& collider);
  void MarkStale(LiveCollider& collider);
  void Refresh();                                                 // takes in what moved
  const std::vector<LiveCollider*>& All() const { return _all; }  // oldest use first

  // Visits the pieces whose bounds lie in the area, until the visitor returns false.
  template <class Visitor>
  void Visit(const Rect& area, const Visitor& visitor) const {
    struct {
      const b2DynamicTree& tree;
      const Rect& area;
      const Visitor& visitor;
      bool QueryCallback(int32_t proxy) const {
        const auto& piece = *static_cast<const Piece*>(tree.GetUserData(proxy));
        const Rect& bounds = piece.bounds;
        bool isInside = bounds.min.x < area.max.x && bounds.max.x > area.min.x && bounds.min.y < area.max.y &&
                        bounds.max.y > area.min.y;
        return !isInside || visitor(piece);
      }
    } callback{_tree, area, visitor};
    _tree.Query(&callback, {{area.min.x, area.min.y}, {area.max.x, area.max.y}});
  }

 private:
  b2DynamicTree _tree;
  std::vector<LiveCollider*> _all, _stale;
  std::vector<Shape> _shapes;  // room to work in
  void RemovePieces(LiveCollider& collider);
};

}  // namespace engine
