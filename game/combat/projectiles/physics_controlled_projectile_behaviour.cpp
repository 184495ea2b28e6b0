/*
 * Gives a projectile one push and lets the physics body carry it until its lifetime is over. Each
 * frame, Behaviour() may widen or swap the valid targets, turn the projectile along its velocity
 * and slow it down towards the end. Collisions with walls and holes bring particles and sound and
 * do not end the flight.
 */
#include "game/combat/projectiles/physics_controlled_projectile_behaviour.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/layers.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PhysicsControlledProjectileBehaviour);

void PhysicsControlledProjectileBehaviour::OnPoolCheckout() {
  // The switch belongs to one flight; a reused projectile begins with its first targets again.
  _validTargetsChanged = false;
  ProjectileBehaviour::OnPoolCheckout();
}

std::span<const ValidTargetsType> PhysicsControlledProjectileBehaviour::ValidTargets() const {
  return _validTargetsChanged ? _validTargetsTypesAfterTime : ProjectileBehaviour::ValidTargets();
}

Vec2 PhysicsControlledProjectileBehaviour::StartDirection() const {
  switch (_initialDirection) {
    case InitialDirection::TowardsTarget:
      if (Flight().Target) return (Aim(Flight().Target) - Position()).Normalized();
      return Forward();
    case InitialDirection::OwnRotation:
      return Forward();
  }
  throw ArgumentOutOfRange("_initialDirection", _initialDirection);
}

Routine PhysicsControlledProjectileBehaviour::Behaviour() {
  SetVelocity(StartDirection() * Speed());
  float initialSpeed = Velocity().Length(), lifetime = Flight().Lifetime;
  double start = GameClock.now;
  auto elapsed = [start] { return static_cast<float>(GameClock.now - start); };
  for (; elapsed() < lifetime; co_await NextFrame()) {
    if (_changeValidTargetsAfterTime && elapsed() >= _validTargetChangeDelay) _validTargetsChanged = true;
    // A velocity near zero has no usable direction, so a projectile at rest keeps its last angle.
    if (RotateWithDirection && Velocity().Length() > 0.01f) TurnTo(Bearing(Position() + Velocity()));
    if (_rampDownSpeed && _rampDownDuration > 0 && elapsed() >= _rampDownDuration) {
      // The share of speed lost in the final stretch: with a lifetime of 5 and a ramp of 2 it is 0
      // at 3 seconds, 0.5 at 4 and 1 at 5.
      float lost = std::clamp((_rampDownDuration + elapsed() - lifetime) / _rampDownDuration, 0.f, 1.f);
      SetVelocity(Velocity().Normalized() * initialSpeed * (1 - lost));
    }
  }
  FinishBehaviour();
}

// Replaces the base version, which would call OnWallHit() and could end the flight there.
void PhysicsControlledProjectileBehaviour::OnCollisionEnter(Collider& other) {
  if (!HasActiveProjectileState() || !LayerMask::Of({"Holes", "ProjectileWall"}).Has(other.Owner().Layer()))
    return;
  if (_hasOnWallHitParticles)
    Managers::Fx->InstantiateStaticParticleInWorldSpace(_onWallHitParticlesClips, Position(),
                                                        Owner().Rotation(), {});
  if (_hasOnWallSound) Sound::PlayOnce(_onWallSound, Position());
}

void PhysicsControlledProjectileBehaviour::StartDestructionAnimation() {
  // Takes the body out of the physics so that nothing pushes the bursting projectile about;
  // RestoreInitialState() puts it back.
  StopSimulation();
  ProjectileBehaviour::StartDestructionAnimation();
}

}  // namespace game
