/*
 * Moves a projectile in a straight line to a landing point while its graphics rise and fall above
 * it, then applies its effects without a fighter. The point is chosen once in Initialize(), so a
 * target that walks away afterwards is missed. A sign can mark the point during the flight;
 * landing, destruction and release each remove it.
 */
#include "game/combat/projectiles/mortar_projectile_behaviour.h"

#include <cmath>
#include <numbers>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MortarProjectileBehaviour);

void MortarProjectileBehaviour::OnCreated() {
  if (!_projectileGraphics) return;
  _initialProjectileGraphicsLocalPosition = _projectileGraphics->LocalPosition();
  _projectileSpriteRenderer = _projectileGraphics->Find<SpriteRenderer>();
  if (_projectileSpriteRenderer) _initialProjectileSortingOrder = _projectileSpriteRenderer->SortingOrder;
}

void MortarProjectileBehaviour::Initialize(const ProjectileFlight& flight) {
  ProjectileBehaviour::Initialize(flight);
  _landingPosition = LandingPosition();
}

// Where there is nobody and no room, it comes down where it went up.
Vec2 MortarProjectileBehaviour::LandingPosition() const {
  const auto& target = Flight().Target;
  switch (_targetType) {
    case TargetType::ValidPositionAround:
      if (!target || !Caster()) return Position();
      return TargetSelectionUtils::TryGetValidPositionAroundTarget(Aim(Caster()), Caster()->Facing(),
                                                                   Aim(target), _validPosition)
          .value_or(Aim(target));
    case TargetType::Target:
      return target ? OffsetTo(target->GraphicsCenter(_height)) : Position();
  }
  throw ArgumentOutOfRange("_targetType", _targetType);
}

Vec2 MortarProjectileBehaviour::OffsetTo(Vec2 target) const {
  switch (_offsetType) {
    case OffsetType::NoOffset:
      return target;
    case OffsetType::World:
      return target + _targetOffset;
    case OffsetType::RelativeToCaster:
      // Without a caster there is nothing to be relative to, so the offset is dropped.
      if (!Caster()) return target;
      return target +
             MiscMath::PositionWithRelativeOffset(Caster()->GraphicsCenter(_height), target, _targetOffset);
  }
  Log::Error("Offset type not supported", Name());
  return target;
}

Routine MortarProjectileBehaviour::Behaviour() {
  Vec2 start = Position();
  if (_targetPrefab) _instantiatedTarget = &World::Current().Instantiate(*_targetPrefab, _landingPosition);
  float lifetime = Flight().Lifetime;
  // A lifetime of 0 skips the loop, and with it the division, and lands at once.
  for (float elapsed = 0; elapsed < lifetime; elapsed += GameClock.delta) {
    float part = elapsed / lifetime;
    Owner().SetPosition(Lerp(start, _landingPosition, part));
    // Half a sine wave: with a lifetime of 2 and a height of 4, it is about 2.8 up after 0.5
    // seconds, 4 up after 1, and back down at 2.
    Lift(std::sin(part * std::numbers::pi_v<float>) * _mortarMaxHeight);
    co_await NextFrame();
  }
  // The last step of the loop falls short of the end, so the exact point is set here.
  Owner().SetPosition(_landingPosition);
  RemoveTargetSign();
  ApplyEffects({});
  FinishBehaviour();
}

void MortarProjectileBehaviour::Lift(float height) {
  if (_projectileGraphics) _projectileGraphics->SetPosition(Position() + Vec2{0, height});
  // Above half a unit it is drawn one order higher than near the ground.
  if (_projectileSpriteRenderer) _projectileSpriteRenderer->SortingOrder = height > 0.5f ? 1 : 0;
}

void MortarProjectileBehaviour::RemoveTargetSign() {
  if (_instantiatedTarget) Destroy(*_instantiatedTarget);
  _instantiatedTarget = {};
}

// A shot destroyed in flight never reaches the landing code, so its sign has to go here.
void MortarProjectileBehaviour::StartDestructionAnimation() {
  RemoveTargetSign();
  ProjectileBehaviour::StartDestructionAnimation();
}

void MortarProjectileBehaviour::OnPoolRelease() {
  RemoveTargetSign();
  // The base class restores neither the position of the graphics nor the sorting order, and the
  // next use would start with them as the arc left them.
  if (_projectileGraphics) _projectileGraphics->SetLocalPosition(_initialProjectileGraphicsLocalPosition);
  if (_projectileSpriteRenderer) _projectileSpriteRenderer->SortingOrder = _initialProjectileSortingOrder;
  ProjectileBehaviour::OnPoolRelease();
}

}  // namespace game
