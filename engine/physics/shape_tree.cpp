/*
 * Keeps the pieces of live colliders in one Box2D tree per layer. Add and MarkStale only put a
 * collider on a list; Refresh then makes or moves its pieces, so searches see a change only after
 * it. Remove acts at once.
 */
#include "engine/physics/shape_tree.h"

namespace engine {

void ShapeTree::Add(LiveCollider& collider) {
  _all.push_back(&collider);
  MarkStale(collider);
}

void ShapeTree::Remove(LiveCollider& collider) {
  RemovePieces(collider);
  std::erase(_all, &collider);
  std::erase(_stale, &collider);
}

void ShapeTree::MarkStale(LiveCollider& collider) {
  if (!std::exchange(collider.isStale, true)) _stale.push_back(&collider);
}

void ShapeTree::Refresh() {
  for (auto* collider : _stale) {
    collider->isStale = false;
    collider->hasMoved = true;
    collider->isTrigger = collider->collider.IsTrigger;
    _shapes.clear();
    collider->collider.AddShapes(collider->collider.Owner().Place(), _shapes);
    std::erase_if(_shapes, [](const Shape& shape) { return !shape.IsFinite(); });
    int layer = collider->collider.Owner().Layer();
    bool isNew = _shapes.size() != collider->pieces.size() || layer != collider->layer;
    if (isNew) {
      // The old pieces go while the layer still names the tree they are in. The tree then holds
      // the address of each new piece, so the vector must not be resized while they live.
      RemovePieces(*collider);
      collider->hasNewLayer = std::exchange(collider->layer, layer) != layer;
      _layers = _layers | LayerMask::Of(layer);
      collider->pieces.resize(_shapes.size());
    }
    auto& tree = _trees[layer];
    for (size_t i = 0; i < _shapes.size(); ++i) {
      auto& piece = collider->pieces[i];
      Rect bounds = _shapes[i].Bounds();
      b2AABB box{{bounds.min.x, bounds.min.y}, {bounds.max.x, bounds.max.y}};
      if (isNew) {
        piece = {collider, _shapes[i], bounds, tree.CreateProxy(box, &piece)};
      } else {
        Vec2 step = bounds.min - piece.bounds.min;
        // Box2D stretches the box ahead by this step, which a jump would only bloat.
        if (step.SquaredLength() > 1) step = {};  // it will not go on like this
        tree.MoveProxy(piece.proxy, box, {step.x, step.y});
        piece.shape = _shapes[i];
        piece.bounds = bounds;
      }
    }
  }
  _stale.clear();
}

void ShapeTree::RemovePieces(LiveCollider& collider) {
  for (auto& piece : collider.pieces) _trees[collider.layer].DestroyProxy(piece.proxy);
  collider.pieces.clear();
}

}  // namespace engine
