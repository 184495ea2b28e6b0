#include "game/combat/skills/collider_skill_behaviours.h"

#include <algorithm>

#include "engine/physics/collider.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/scenes/collider_bridge.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CollidersSkillBehaviour);
REGISTER_TYPE(CollidersOverTimeSkillBehaviour);

namespace {

template <class Behaviour>
ColliderBridge::Callback CallOn(Behaviour& behaviour, void (Behaviour::*method)(Collider&)) {
  return [self = Ref(&behaviour), method](Collider& other) {
    if (self) ((*self).*method)(other);
  };
}

}  // namespace

void CollidersSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin, Done onBehaviourEnd) {
  _effectsOriginExtraData = origin;
  _effectsAppliedOnce = false;
  _hitFighters.clear();
  ++_executions;
  auto check = CallOn(*this, &CollidersSkillBehaviour::Check);
  for (const auto& bridge : _overrideColliderBridges ? _colliderBridges : Fighter->Skills->HitBoxColliders)
    if (bridge) bridge->OnTriggerStayCallback = bridge->OnTriggerEnterCallback = check;
  onBehaviourEnd();
}

void CollidersSkillBehaviour::Check(Collider& other) {
  Ref<FighterEntity> struck = other.Owner().FindInParents<FighterEntity>();
  if (!struck || Contains(_hitFighters, struck) || (_applyOnFirstHitOnly && _effectsAppliedOnce) ||
      !TargetSelectionUtils::IsTargetValid(Fighter, struck, _target, _effectsOriginExtraData->OriginId))
    return;
  _hitFighters.push_back(struck);
  _effectsAppliedOnce = true;
  ApplyEffectsSequentially(struck, _effectsOriginExtraData);
  if (!_canHitAFighterMultipleTimes) return;
  float factor = _useAttackSpeedForDelay ? Fighter->Attributes[AttributeType::AttackSpeed] / 100 : 1;
  StartRoutine(AllowAnotherHit(struck, _delayBeforeCanHitFighterAgain * factor, _executions));
}

Routine CollidersSkillBehaviour::AllowAnotherHit(Ref<FighterEntity> fighter, float delay,
                                                 uint32_t execution) {
  co_await Seconds(delay);
  if (execution == _executions) std::erase(_hitFighters, fighter);
}

void CollidersOverTimeSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                       Done onBehaviourEnd) {
  _fightersInCollider.clear();
  for (const auto& bridge : Fighter->Skills->HitBoxColliders) {
    if (!bridge) continue;
    bridge->OnTriggerEnterCallback = CallOn(*this, &CollidersOverTimeSkillBehaviour::OnEnter);
    bridge->OnTriggerExitCallback = CallOn(*this, &CollidersOverTimeSkillBehaviour::OnExit);
  }
  StopRoutine(_applyEffects);
  _applyEffects = StartRoutine(ApplyEffects(origin, onBehaviourEnd));
}

void CollidersOverTimeSkillBehaviour::OnEnter(Collider& other) {
  Ref<FighterEntity> fighter = other.Owner().FindInParents<FighterEntity>();
  if (fighter && Fighter && TargetSelectionUtils::IsOppositeTeam(Fighter->Team, fighter->Team) &&
      !Contains(_fightersInCollider, fighter))
    _fightersInCollider.push_back(fighter);
}

void CollidersOverTimeSkillBehaviour::OnExit(Collider& other) {
  if (Ref<FighterEntity> fighter = other.Owner().FindInParents<FighterEntity>())
    std::erase(_fightersInCollider, fighter);
}

Routine CollidersOverTimeSkillBehaviour::ApplyEffects(OriginPtr origin, Done onBehaviourEnd) {
  for (float time = 0; time < _duration; time += GameClock.delta) {
    for (const auto& fighter : std::vector(_fightersInCollider))
      if (fighter) ApplyEffectsSequentially(fighter, origin);
    co_await PhysicsStep();
  }
  if (Fighter->Animations)
    Fighter->Animations->TriggerAnimationEvent("AnimationContinuation", "AnimationContinuation");
  onBehaviourEnd();
}

void CollidersOverTimeSkillBehaviour::SkillInterrupted(const Ref<FighterEntity>& target) {
  StopRoutine(_applyEffects);
  SkillBehaviour::SkillInterrupted(target);
}

void CollidersOverTimeSkillBehaviour::SkillFinished(const Ref<FighterEntity>& target) {
  StopRoutine(_applyEffects);
  SkillBehaviour::SkillFinished(target);
}

}  // namespace game
