#pragma once

#include <box2d/b2_world.h>
#include <box2d/b2_world_callbacks.h>

#include <vector>

#include "engine/layers.h"
#include "engine/physics/body.h"
#include "engine/physics/shape_tree.h"

namespace engine {

// The solid side of the simulation, solved by Box2D: bodies, and the colliders that stop them.
class Solver : private b2ContactFilter {
 public:
  Solver();
  ~Solver() override;

  void Add(Body& body);
  void Remove(Body& body);
  void Remove(LiveCollider& collider);

  void Step(const std::vector<LiveCollider*>& colliders, const LayerTable& layers);
  void ListTouching(std::vector<ColliderPair>& pairs);

 private:
  struct Known {
    Body* body;
    b2Vec2 position;  // before the step
    float angle;
  };

  b2World _world{{0, 0}};
  const LayerTable* _layers = nullptr;
  std::vector<Known> _bodies;
  std::vector<LiveCollider*> _areas;  // that closed lines stand for
  std::vector<Shape> _shapes;         // room to work in

  bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
  b2Body& SolidOf(Body& body);
  void Place(LiveCollider& collider);
  void MakeFixtures(LiveCollider& collider, b2Body& body);
  void BringOut(LiveCollider& part);
  static void TakeOver(Body& body);  // what the game changed
  static void HandBack(const Known& known);
  static void Drift(Body& body);  // without the solver, since nothing of it is solid
};

}  // namespace engine
