/*
 * Keeps values that are not finite out of a body's motion, and takes the body and its colliders
 * into and out of the simulation as it is enabled and disabled.
 */
#include "engine/physics/body.h"

#include "engine/log.h"
#include "engine/physics/physics.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Body);

void Body::SetVelocity(Vec2 velocity) {
  if (velocity.IsFinite())
    _velocity = velocity;
  else
    Log::Warning("a velocity that is not finite was refused", Name());
}

void Body::SetAngularVelocity(float degreesPerSecond) {
  if (std::isfinite(degreesPerSecond))
    _angularVelocity = degreesPerSecond;
  else
    Log::Warning("an angular velocity that is not finite was refused", Name());
}

void Body::AddForce(Vec2 force) {
  if (force.IsFinite())
    _force += force;
  else
    Log::Warning("a force that is not finite was refused", Name());
}

// The body is added before its colliders settle, because those that go live are handed to Physics
// together with it.
void Body::OnEnabled() {
  if (!Physics::Exists()) return;
  Owner().TellMoves();
  Physics::Current().Add(*this);
  SettleColliders();
}

// The reverse order of OnEnabled: colliders settle before the solver drops the body.
void Body::OnDisabled() {
  SettleColliders();
  if (Physics::Exists()) Physics::Current().Remove(*this);
}

void Body::SettleColliders() {
  Owner().Visit([](Component& component) {
    if (auto* collider = dynamic_cast<Collider*>(&component)) collider->Settle();
  });
}

}  // namespace engine
