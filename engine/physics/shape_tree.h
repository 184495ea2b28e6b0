#pragma once

#include <box2d/b2_dynamic_tree.h>

#include <algorithm>
#include <array>
#include <bit>
#include <vector>

#include "engine/layers.h"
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
  // Another number each time it goes live, so that a pooled one is not taken for its former self.
  uint64_t use;
  Body* body;  // that it is a part of
  bool isTrigger = false;
  int layer = 0;             // when it was looked at last
  bool hasNewLayer = false;  // since the solver looked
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

// Finds live colliders by their layer and place: who looks for walls never wades through a hail of shots.
class ShapeTree {
 public:
  using Piece = LiveCollider::Piece;

  void Add(LiveCollider& collider);
  void Remove(LiveCollider& collider);
  void MarkStale(LiveCollider& collider);
  void Refresh();                                                 // takes in what moved
  const std::vector<LiveCollider*>& All() const { return _all; }  // oldest use first

  // Visits the pieces on the layers whose bounds lie in the area, until the visitor returns false.
  template <class Visitor>
  void Visit(const Rect& area, LayerMask layers, const Visitor& visitor) const {
    struct {
      const b2DynamicTree* tree;
      const Rect& area;
      const Visitor& visitor;
      bool goesOn;
      bool QueryCallback(int32_t proxy) {
        const auto& piece = *static_cast<const Piece*>(tree->GetUserData(proxy));
        const Rect& bounds = piece.bounds;
        bool isInside = bounds.min.x < area.max.x && bounds.max.x > area.min.x && bounds.min.y < area.max.y &&
                        bounds.max.y > area.min.y;
        return goesOn = !isInside || visitor(piece);
      }
    } callback{nullptr, area, visitor, true};
    for (uint32_t left = layers.Bits & _layers.Bits; left && callback.goesOn; left &= left - 1) {
      callback.tree = &_trees[std::countr_zero(left)];
      callback.tree->Query(&callback, {{area.min.x, area.min.y}, {area.max.x, area.max.y}});
    }
  }

 private:
  std::array<b2DynamicTree, 32> _trees;  // by layer
  LayerMask _layers;                     // that ever had a collider
  std::vector<LiveCollider*> _all, _stale;
  std::vector<Shape> _shapes;  // room to work in
  void RemovePieces(LiveCollider& collider);
};

}  // namespace engine
