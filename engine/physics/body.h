#pragma once

#include "engine/scene_object.h"

class b2Body;

namespace engine {

enum class BodyType { Static, Kinematic, Dynamic };

// Moves its object by velocity, and with it the colliders from there down, which are one solid thing and
// never meet each other. Only dynamic bodies are stopped and pushed by others. There is no gravity, and each
// weighs 1. Disabled it is out of the simulation with all its colliders.
class Body : public Component {
 public:
  AUTHORED(Component, Type, FreezePosition, FreezeRotation, Damping, Bounciness)

  BodyType Type = BodyType::Dynamic;
  bool FreezePosition = false, FreezeRotation = false;
  float Damping = 0;     // the part of the speed that is lost in a second, roughly
  float Bounciness = 0;  // the part of the speed that it leaves a wall with

  Vec2 Velocity() const { return _velocity; }
  void SetVelocity(Vec2 velocity);                  // refused when it is not finite, and so are the others
  void SetAngularVelocity(float degreesPerSecond);  // counter-clockwise
  void AddForce(Vec2 force);                        // for one physics step

  void OnEnabled() override;
  void OnDisabled() override;
  void OnMoved() override { _hasMoved = true; }

 private:
  friend class Solver;
  b2Body* _solid = nullptr;
  Vec2 _velocity, _force;
  float _angularVelocity = 0;
  bool _hasMoved = false;
  void SettleColliders();
};

}  // namespace engine
