#include "game/combat/skills/self_skill_behaviours.h"

#include <limits>

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ApplyEffectsToSelfSkillBehaviour);
REGISTER_TYPE(ApplyEffectsOnSkillEndSkillBehaviour);
REGISTER_TYPE(ApplyOnHitReceivedSkillBehaviour);
REGISTER_TYPE(ApplyOverDistanceSkillBehaviour);
REGISTER_TYPE(ApplyEffectsWhileMovingSkillBehaviour);

bool ApplyEffectsToSelfSkillBehaviour::IsMeant(const EffectsOriginExtraData& origin) const {
  auto context = origin.OriginalApplierContext();
  int level = origin.ScalingLevel();
  if (_filterScalingLevel && (level < _minLevel || level > _maxLevel)) return false;
  if (!_filterStatusOnSelf) return true;
  auto caster = context ? context->Caster() : nullptr;
  int stacks = StacksOn(caster, *_status.GetStatus(caster));
  return stacks >= _minStacks && stacks <= _maxStacks;
}

void ApplyEffectsToSelfSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                        Done onBehaviourEnd) {
  if (IsMeant(*origin))
    ApplyThenGoOn(Fighter, origin, onBehaviourEnd);
  else
    onBehaviourEnd();
}

void ApplyEffectsOnSkillEndSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin,
                                                            Done onBehaviourEnd) {
  // Whoever heard of the last cast's end before this did may have begun the next one.
  if (std::exchange(_isSkillFinished, false)) OnSkillEnd();
  _target = target;
  _effectsOriginExtraData = origin;
  _ear = std::make_unique<Object>();
  Fighter->OnCurrentActionFinished += {_ear.get(), [this](const ContextPtr&) { OnSkillEnd(); }};
  Fighter->CurrentActionInterrupter += {_ear.get(), [this] { OnSkillEnd(); }};
  onBehaviourEnd();
}

void ApplyEffectsOnSkillEndSkillBehaviour::OnSkillEnd() {
  _ear = {};
  if (auto origin = std::exchange(_effectsOriginExtraData, {})) ApplyEffectsSequentially(_target, origin);
}

void ApplyEffectsOnSkillEndSkillBehaviour::SkillFinished(const Ref<FighterEntity>& target) {
  SkillBehaviour::SkillFinished(target);
  _isSkillFinished = true;
}

void ApplyEffectsOnSkillEndSkillBehaviour::SkillInterrupted(const Ref<FighterEntity>& target) {
  SkillBehaviour::SkillInterrupted(target);
  OnSkillEnd();
}

void ApplyOnHitReceivedSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                        Done onBehaviourEnd) {
  StopListening();
  _effectsOriginExtraData = origin;
  _hasBeenAlreadyHit = false;
  Fighter->OnHitReceived += {this, &ApplyOnHitReceivedSkillBehaviour::OnHitReceived};
  onBehaviourEnd();
}

void ApplyOnHitReceivedSkillBehaviour::StopListening() {
  Fighter->OnHitReceived -= {this, &ApplyOnHitReceivedSkillBehaviour::OnHitReceived};
}

// Two who strike back at each other would never end.
void ApplyOnHitReceivedSkillBehaviour::OnHitReceived(const ReceivedHit& hit) {
  if (_isStrikingBack || (std::exchange(_hasBeenAlreadyHit, true) && _applyOnce)) return;
  _isStrikingBack = true;
  ApplyEffectsSequentially(hit.Caster, _effectsOriginExtraData);
  _isStrikingBack = false;
}

void ApplyOnHitReceivedSkillBehaviour::SkillInterrupted(const Ref<FighterEntity>& target) {
  StopListening();
  SkillBehaviour::SkillInterrupted(target);
}

void ApplyOnHitReceivedSkillBehaviour::SkillAnimationFinished(const Ref<FighterEntity>& target) {
  StopListening();
  SkillBehaviour::SkillAnimationFinished(target);
}

void ApplyOnHitReceivedSkillBehaviour::SkillFinished(const Ref<FighterEntity>& target) {
  StopListening();
  SkillBehaviour::SkillFinished(target);
}

void ApplyOverDistanceSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin,
                                                       Done onBehaviourEnd) {
  _target = target;
  _effectsOriginExtraData = origin;
  _lastPosition = Fighter->Owner().Position();
  _distanceTravelled = 0;
  onBehaviourEnd();
}

void ApplyOverDistanceSkillBehaviour::OnUpdate() {
  if (!_effectsOriginExtraData || _distanceThreshold <= 0 || !Fighter) return;
  Vec2 position = Fighter->Owner().Position();
  _distanceTravelled += Distance(std::exchange(_lastPosition, position), position);
  for (; _effectsOriginExtraData && _distanceTravelled >= _distanceThreshold;
       _distanceTravelled -= _distanceThreshold)
    ApplyEffectsSequentially(_target, _effectsOriginExtraData);
}

void ApplyOverDistanceSkillBehaviour::SkillInterrupted(const Ref<FighterEntity>& target) {
  _effectsOriginExtraData = {};
  SkillBehaviour::SkillInterrupted(target);
}

void ApplyOverDistanceSkillBehaviour::SkillAnimationFinished(const Ref<FighterEntity>& target) {
  _effectsOriginExtraData = {};
  SkillBehaviour::SkillAnimationFinished(target);
}

void ApplyOverDistanceSkillBehaviour::SkillFinished(const Ref<FighterEntity>& target) {
  _effectsOriginExtraData = {};
  SkillBehaviour::SkillFinished(target);
}

void ApplyEffectsWhileMovingSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                             Done onBehaviourEnd) {
  Ref<FighterEntity> player = CurrentPlayerFighter();
  ApplyEffectsSequentially(_target == TargetType::AroundSelf ? Fighter : player, origin);

  StopMoving();
  double end = std::numeric_limits<double>::infinity();
  if (_endCondition == EndCondition::Duration)
    end = GameClock.now +
          _duration * (_scaleOnAttackSpeed ? 100 / Fighter->Attributes[AttributeType::AttackSpeed] : 1);
  if (auto* movement = dynamic_cast<FighterNavMeshMovementHandler*>(Fighter->Movement.Get()))
    _movement = StartRoutine(Move(movement, player, FindDestination(*player), end));
  onBehaviourEnd();
}

Vec2 ApplyEffectsWhileMovingSkillBehaviour::FindDestination(const FighterEntity& player) const {
  Vec2 own = Fighter->Torso(), facing = Fighter->Direction->CurrentDirection();
  auto around = [&](Vec2 middle, const AroundTargetValidPositionParameters& parameters) {
    return TargetSelectionUtils::TryGetValidPositionAroundTarget(own, facing, middle, parameters)
        .value_or(middle);
  };
  switch (_target) {
    case TargetType::Player:
      return player.Torso();
    case TargetType::AroundPlayer:
      return around(player.Torso(), _aroundTargetValidPosition);
    case TargetType::AroundSelf:
      return around(own, _aroundTargetValidPosition);
    case TargetType::AwayFromPlayer: {
      float away = MiscMath::AngleFromDown(own - player.Torso());
      AroundTargetValidPositionParameters flight;
      flight.MaxDistanceFromTarget = _awayDistance;
      flight.FirstDistanceTriedMethod = FirstValueTriedMethod::LargestFirst;
      flight.AbsoluteAngle = AngleType::RelativeToVectorDown;
      flight.MinAngleWithTarget = away - _angleLeeway;
      flight.MaxAngleWithTarget = away + _angleLeeway;
      flight.FirstAngleTriedMethod = FirstValueTriedMethod::MiddleFirst;
      flight.RequiredRadius = 0.25f;
      flight.RequiredLineOfSightType = LineOfSightType::LineOfSight;
      return around(own, flight);
    }
  }
  throw ArgumentOutOfRange("_target", _target);
}

Routine ApplyEffectsWhileMovingSkillBehaviour::Move(Ref<FighterNavMeshMovementHandler> movement,
                                                    Ref<FighterEntity> player, Vec2 destination, double end) {
  while (GameClock.now < end && player) {
    Vec2 goal = _target == TargetType::Player ? player->Torso() : destination;
    movement->SetDestination(goal);
    if (Fighter->ActionsAuthorizer.CanPerform(FighterActionType::Move)) {
      Vec2 looksAt = _lookTowards == LookTowardsType::Player ? player->Torso() : goal;
      Fighter->Direction->LookInDirection(looksAt - Fighter->Torso(), false);
    }
    co_await NextFrame();
  }
  movement->StopMovement();
}

void ApplyEffectsWhileMovingSkillBehaviour::StopMoving() {
  if (_movement.expired()) return;
  StopRoutine(_movement);
  Fighter->Movement->StopMovement();
}

void ApplyEffectsWhileMovingSkillBehaviour::SkillInterrupted(const Ref<FighterEntity>& target) {
  SkillBehaviour::SkillInterrupted(target);
  if (_endCondition == EndCondition::SkillFinished) StopMoving();
}

void ApplyEffectsWhileMovingSkillBehaviour::SkillFinished(const Ref<FighterEntity>& target) {
  SkillBehaviour::SkillFinished(target);
  if (_endCondition == EndCondition::SkillFinished) StopMoving();
}

}  // namespace game
