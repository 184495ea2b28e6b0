#include "game/combat/effects/movement_effects.h"

#include <algorithm>

#include "engine/animation/clip.h"
#include "engine/template.h"
#include "game/core/misc_math.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(MoveForwardCombatEffect);
REGISTER_TYPE(MoveToTargetCombatEffect);
REGISTER_TYPE(PullEnemyCombatEffect);
REGISTER_TYPE(AttractFightersCombatEffect);
REGISTER_TYPE(TeleportSelfCombatEffect);
REGISTER_TYPE(InterruptCombatEffect);
REGISTER_TYPE(InterruptOwnMovementsCombatEffect);
REGISTER_TYPE(ApplyKnockbackCombatEffect);

namespace {

Vec2 PositionOf(const FighterEntity& fighter) { return fighter.Owner().Position(); }
float LengthOf(const Ref<AnimationClip>& clip) { return clip ? clip->Length : 0; }

std::optional<Vec2> FindPlaceAround(const FighterEntity& caster, const FighterEntity& middle,
                                    const AroundTargetValidPositionParameters& parameters) {
  return TargetSelectionUtils::TryGetValidPositionAroundTarget(
      PositionOf(caster), caster.Direction->CurrentDirection(), PositionOf(middle), parameters);
}

}  // namespace

float DashCombatEffect::Duration(const EffectsOriginExtraData& origin) const {
  return _useAttackSpeed ? _duration / origin.AttackSpeedFactor() : _duration;
}

float DashCombatEffect::EndAnimationLength() const { return LengthOf(_endAnimation); }

void DashCombatEffect::ContinueAnimation(const Ref<FighterEntity>& caster, float delay,
                                         const std::string& weaponEvent) {
  if (_usesNonLoopingAnimation)
    _continuation = StartRoutine(TriggerAnimationContinuation(caster, delay, weaponEvent));
}

Routine DashCombatEffect::TriggerAnimationContinuation(Ref<FighterEntity> caster, float delay,
                                                       std::string weaponEvent) {
  co_await Seconds(delay);
  if (caster && caster->Animations)
    caster->Animations->TriggerAnimationEvent("AnimationContinuation", weaponEvent);
}

Routine DashCombatEffect::Dash(Ref<FighterEntity> caster, Vec2 direction, float distance, float duration) {
  FixedMovement dash{.Direction = direction,
                     .RampUpDuration = _rampUpSpeed ? _rampUpSpeedDuration : 0,
                     .RampDownDuration = _rampDownSpeed ? _rampDownSpeedDuration : 0,
                     .CanBeInterrupted = _canBeInterrupted,
                     .CrossGaps = _canCrossGaps};
  co_await UntilFinished(
      caster->Movement->StartFixedMovementWithDistanceAndDuration(dash, distance, duration));
}

void DashCombatEffect::SkillInterrupted(Ref<FighterEntity>, Ref<FighterEntity>) {
  ++_interruptions;
  StopRoutine(_continuation);
}

void DashCombatEffect::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_duration <= 0) tell("goes nowhere without a duration");
  if (_usesNonLoopingAnimation && _duration <= LengthOf(_startAnimation) + LengthOf(_endAnimation))
    tell("the dash is over before its animation has begun and ended");
}

Routine MoveForwardCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity>, OriginPtr origin,
                                             Done onEffectEnd) {
  uint32_t interruptions = Interruptions();
  if (_delay > 0) co_await Seconds(_delay);
  if (Lives(caster) && (!_canBeInterrupted || interruptions == Interruptions())) {
    float duration = Duration(*origin);
    ContinueAnimation(caster, duration - EndAnimationLength(), "AnimationContinuation");
    const auto& looks = *caster->Direction;
    co_await Dash(caster,
                  _moveInCardinalDirection ? MiscMath::VectorFromDirection(looks.CurrentDirectionType())
                                           : looks.CurrentDirection(),
                  _distance, duration);
  }
  if (onEffectEnd) onEffectEnd();
}

MoveToTargetCombatEffect::Way MoveToTargetCombatEffect::FindWay(const FighterEntity& caster,
                                                                const Ref<FighterEntity>& target) const {
  Way straightOn{caster.Direction->CurrentDirection(), _fixedDistanceIfNoTarget};
  if (!Lives(target)) return straightOn;

  auto way = [&]() -> Way {
    Vec2 own = PositionOf(caster);
    switch (_endCondition) {
      case MoveToTargetEndCondition::DistanceFromTarget: {
        Vec2 toTarget = PositionOf(*target) - own;
        return {toTarget, toTarget.Length() - _finalDistanceFromTarget};
      }
      case MoveToTargetEndCondition::RandomPositionAroundTarget: {
        auto place = FindPlaceAround(caster, *target, _validPositionParameters);
        return place ? Way{*place - own, Distance(*place, own)} : straightOn;
      }
    }
    throw ArgumentOutOfRange("_endCondition", _endCondition);
  }();
  if (_capTravelledDistance) way.Distance = std::min(way.Distance, _maxTravelledDistance);
  return way;
}

Routine MoveToTargetCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                              OriginPtr origin, Done onEffectEnd) {
  auto [direction, distance] = FindWay(*caster, target);
  if (distance > 0) {
    float duration = Duration(*origin);
    float endLength = EndAnimationLength() / (_useAttackSpeed ? origin->AttackSpeedFactor() : 1);
    ContinueAnimation(caster, duration - endLength, "");
    if (_lookInDirection) caster->Direction->LookInDirection(direction, true);
    co_await Dash(caster, direction, distance, duration);
  }
  if (onEffectEnd) onEffectEnd();
}

PullEnemyCombatEffect::Pull PullEnemyCombatEffect::PullTo(const FighterEntity& target, Vec2 goal) const {
  Vec2 direction = goal - PositionOf(target);
  return {direction, direction.Length() - _finalDistance};
}

// To the nearest point of the line that leads forward.
PullEnemyCombatEffect::Pull PullEnemyCombatEffect::PullTowardsForwardVector(const FighterEntity& target,
                                                                            Vec2 origin, Vec2 forward) const {
  forward = forward.Normalized();
  return PullTo(target, origin + forward * Dot(PositionOf(target) - origin, forward));
}

PullEnemyCombatEffect::Pull PullEnemyCombatEffect::FindPull(const Ref<FighterEntity>& caster,
                                                            const FighterEntity& target,
                                                            const EffectsOriginExtraData& origin) const {
  switch (_pullType) {
    case PullType::TowardsCaster: {
      Vec2 goal = PositionOf(*caster);
      goal += (PositionOf(target) - goal).Normalized() * _finalDistance;
      return {goal - PositionOf(target), Distance(goal, PositionOf(target))};
    }
    case PullType::TowardsInstantiator:
      return PullTo(target, Owner().Position());
    case PullType::TowardsInstantiatorForwardVector:
      return PullTowardsForwardVector(target, Owner().Position(), -Owner().Up());
    case PullType::TowardsCasterForwardVector:
      return PullTowardsForwardVector(target, caster->Torso(), caster->Direction->CurrentDirection());
    case PullType::TowardsOriginGenericParameter:
      return PullTo(target, origin.GenericParameterVector);
  }
  throw OperationInvalid("Pull type not supported");
}

Routine PullEnemyCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                           OriginPtr origin, Done onEffectEnd) {
  if (Lives(target)) {
    float speed = _speed.Scaled(*origin);
    auto [direction, distance] = FindPull(caster, *target, *origin);
    if (distance > 0 && speed > 0)
      co_await Ended(target->StartRoutine(target->ReceiveDisplacement(direction, speed, distance / speed)));
  }
  if (onEffectEnd) onEffectEnd();
}

Vec2 AttractFightersCombatEffect::AttractionPoint(const Ref<FighterEntity>& caster) const {
  switch (_attractionOrigin) {
    case AttractionOrigin::Caster:
      return PositionOf(*caster);
    case AttractionOrigin::Instantiator:
      return Owner().Position();
    case AttractionOrigin::SceneObject:
      return _attractionSceneObject->Position();
  }
  throw ArgumentOutOfRange("_attractionOrigin", _attractionOrigin);
}

void AttractFightersCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                        const OriginPtr&) {
  if (!Lives(target) || !target->Movement) return;
  float resistance = target->Attributes[AttributeType::KnockbackResistance] / 100;
  target->Movement->MoveToDirection(AttractionPoint(caster) - PositionOf(*target),
                                    (1 - resistance) * _attractionForce);
}

Routine TeleportSelfCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr,
                                              Done onEffectEnd) {
  if (_delay > 0) co_await Seconds(_delay);
  if (Lives(caster)) Teleport(caster, target);
  if (onEffectEnd) onEffectEnd();
}

std::optional<Vec2> TeleportSelfCombatEffect::FindPlace(const FighterEntity& caster,
                                                        const Ref<FighterEntity>& target) const {
  switch (_target) {
    case TeleportTarget::Position:
      return target ? FindPlaceAround(caster, *target, _validPositionParameters)
                    : FindPlaceAround(caster, caster, _validPositionParametersIfNoTarget);
    case TeleportTarget::Waypoint:
      return FightFloor::PlaceOf(_waypoint);
  }
  throw ArgumentOutOfRange("_target", _target);
}

void TeleportSelfCombatEffect::Teleport(const Ref<FighterEntity>& caster,
                                        const Ref<FighterEntity>& target) const {
  auto place = FindPlace(*caster, target);
  if (!place) return;
  caster->Movement->TeleportToPosition(*place);
  if (_lookInDirection) caster->Direction->LookInDirection(_direction, false);
}

void InterruptCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                  const OriginPtr&) {
  const auto& fighter = _target == TargetType::Caster ? caster : target;
  if (Lives(fighter)) fighter->InterruptCurrentAction(_forceInterruption, true);
}

void InterruptOwnMovementsCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>&,
                                              const OriginPtr&) {
  if (caster && caster->Movement) caster->Movement->OnFighterInterrupted();
}

void ApplyKnockbackCombatEffect::Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                                       const OriginPtr&) {
  if (target) target->ApplyKnockback(_knockback, Direction(caster, *target));
}

Vec2 ApplyKnockbackCombatEffect::Direction(const Ref<FighterEntity>& caster,
                                           const FighterEntity& target) const {
  switch (_knockbackOrigin) {
    case KnockbackOrigin::Caster:
      return caster ? caster->Torso() - target.Torso() : Vec2();
    case KnockbackOrigin::ObjectForward:
      return -Owner().Up();
  }
  throw ArgumentOutOfRange("_knockbackOrigin", _knockbackOrigin);
}

}  // namespace game
