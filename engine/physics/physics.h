#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/layers.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "engine/single.h"

namespace engine {

struct CastHit {
  engine::Collider* Collider;
  Vec2 Center;     // of the cast shape when it touched
  Vec2 Point;      // where it touched
  float Distance;  // that it came; 0 when it touched from the start
};

// Lets bodies move and colliders meet. Queries see all enabled colliders on the layers they ask for, also
// triggers, the asker's own, and what moved a moment ago.
class Physics : public Object, public Single<Physics> {
 public:
  Physics();
  ~Physics() override;

  // How many are found, at most as many as there is room for.
  int OverlapCircle(Vec2 center, float radius, LayerMask layers, std::span<Collider*> found);
  int OverlapCapsule(Vec2 center, Vec2 size, CapsuleDirection direction, LayerMask layers,
                     std::span<Collider*> found);

  // Whether anything is hit. All hits are listed, nearest first, if a list is given. A cast that goes nowhere
  // hits nothing.
  bool CastLine(Vec2 from, Vec2 to, LayerMask layers, std::vector<CastHit>* hits = nullptr);
  bool CastCircle(Vec2 center, float radius, Vec2 direction, float distance, LayerMask layers,
                  std::vector<CastHit>* hits = nullptr);
  bool CastCapsule(Vec2 center, Vec2 size, CapsuleDirection capsule, Vec2 direction, float distance,
                   LayerMask layers, std::vector<CastHit>* hits = nullptr);

 private:
  friend class Body;
  friend class Collider;
  struct Parts;
  std::unique_ptr<Parts> _parts;

  void Add(Collider& collider, Body* body);
  void Remove(Collider& collider);
  void MarkStale(Collider& collider);
  void Add(Body& body);
  void Remove(Body& body);
  void Step();
  void ListTriggered(const LayerTable& layers);
  void TellLostContacts();
  int Overlap(const Shape& shape, LayerMask layers, std::span<Collider*> found);
  bool Cast(const Shape& shape, Vec2 center, Vec2 way, LayerMask layers, std::vector<CastHit>* hits);
};

}  // namespace engine
