/*
 * Sends a projectile from fighter to fighter, one leap per bounce. Behaviour() picks a target,
 * starts FlyTo() as a routine of its own and waits until the hit is registered, the target is gone
 * or the lifetime has passed. OnHit() accepts the current target alone, and the end of its effects
 * sets the flag that Behaviour() waits for.
 */
#include "game/combat/projectiles/bouncing_projectile_behaviour.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/areas/touched.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BouncingProjectileBehaviour);

void BouncingProjectileBehaviour::OnCreated() {
  // Remembers just those that start out enabled, so that FlyTo() never switches on one that was
  // meant to be off.
  for (auto* collider : Owner().FindAll<Collider>(Include::Active))
    if (collider->IsEnabled()) _colliders.push_back(collider);
}

void BouncingProjectileBehaviour::Initialize(const ProjectileFlight& flight) {
  ProjectileBehaviour::Initialize(flight);
  // With no target here, Behaviour() asks NextTarget() for the first one too.
  _currentTarget = FirstTarget == FirstTargetType::RegisteredTarget ? flight.Target : nullptr;
}

void BouncingProjectileBehaviour::OnPoolRelease() {
  _previousTarget = _currentTarget = {};
  _hitRegistered = false;
  ProjectileBehaviour::OnPoolRelease();
}

Routine BouncingProjectileBehaviour::Behaviour() {
  _bouncesLeft = BouncesAmount.Scaled(*Flight().Origin);
  for (int bounce = 0; bounce < BouncesAmount.Scaled(*Flight().Origin); ++bounce) {
    _hitRegistered = false;
    // Counted down before the leap: with three bounces the hits see 2, 1 and 0, so the last one
    // triggers no bounce animation or sound.
    --_bouncesLeft;
    if (!_currentTarget) _currentTarget = NextTarget();
    // The first leap may go without a target, straight ahead; a later one may not.
    if (!_currentTarget && bounce > 0) break;

    _leap = StartRoutine(FlyTo(_currentTarget));
    auto isOver = [this, hasTarget = static_cast<bool>(_currentTarget)] {
      return _hitRegistered || (hasTarget && !Lives(_currentTarget));
    };
    co_await UntilOrSeconds(isOver, Flight().Lifetime);  // it may never get there
    StopRoutine(_leap);
    SetVelocity({});
    co_await Seconds(_delayBetweenHits);
    _previousTarget = std::exchange(_currentTarget, {});
  }
  FinishBehaviour();
}

void BouncingProjectileBehaviour::StopFlight() {
  StopRoutine(_leap);
  ProjectileBehaviour::StopFlight();
}

// Who was hit least, and of those the nearest; never the same twice in a row.
Ref<FighterEntity> BouncingProjectileBehaviour::NextTarget() const {
  auto targets = TargetSelectionUtils::GetPotentialTargets(
      Position(), TargetSelectionUtils::OppositeTeams(Team()), 0, MaxDistanceToBounce);
  std::erase(targets, _previousTarget);
  auto hits = [this](const auto& fighter) {
    return Flight().HitAmountByFighter->GetHitAmountForFighter(fighter);
  };
  // Pairs compare by hits first: a fighter with 0 hits at distance 8 wins over one with 1 hit at
  // distance 2.
  auto best = std::ranges::min_element(targets, {}, [&](const Ref<FighterEntity>& fighter) {
    return std::pair(hits(fighter), Distance(Position(), fighter->Owner().Position()));
  });
  bool isAllowed = best != targets.end() && (hits(*best) == 0 || CanBounceOnSameTargetTwice);
  return isAllowed ? *best : nullptr;
}

Routine BouncingProjectileBehaviour::FlyTo(Ref<FighterEntity> target) {
  // Whoever it touches already is met anew.
  for (auto& collider : _colliders) collider->SetEnabled(false);
  co_await NextFrame();
  for (auto& collider : _colliders) collider->SetEnabled(true);

  if (target) TurnTo(Bearing(Aim(target)) + MiscMath::RandomSign(_maxRandomAngleOnBounce));
  for (double end = GameClock.now + Flight().Lifetime; GameClock.now < end; co_await NextFrame()) {
    if (_hitRegistered && (!target || Distance(Position(), Aim(target)) <= _distanceToRegisterBounce)) break;
    if (target)
      TurnTo(
          MiscMath::TurnedTowards(Owner().Rotation(), Bearing(Aim(target)), AngularSpeed * GameClock.delta));
    SetVelocity(Forward() * Speed());
  }
}

void BouncingProjectileBehaviour::OnHit(Collider& other) {
  if (!HasActiveProjectileState() || IsBeingDestroyed()) return;
  auto fighter = Touched::Fighter(other);
  if (fighter && fighter == _currentTarget) {
    // Held here because the effects may release the projectile, which empties its flight.
    auto hits = Flight().HitAmountByFighter;
    ApplyEffects(fighter, [self = Ref(this)] { self->OnHitEnd(); });
    hits->AddHitForFighter(fighter);
  } else if (Touched::IsProjectileWall(other)) {
    OnWallHit();
  }
}

void BouncingProjectileBehaviour::OnHitEnd() {
  if (_bouncesLeft > 0 && _triggerSpecificAnimationOnBounce && Animator()) Animator()->SetTrigger("Bounce");
  if (_bouncesLeft > 0 && _playSoundOnBounce) Sound::PlayOnce(_soundOnBounce, Position());
  _hitRegistered = true;
}

}  // namespace game
