#pragma once

#include "game/combat/skills/skill_behaviour.h"
#include "game/fighters/fight/target_selection.h"

namespace engine {
class Collider;
}

// Behaviours that act on whom the caster's hit boxes touch.

namespace game {

class ColliderBridge;

// The hit boxes go on striking until another behaviour takes them over: clips switch them on and off.
class CollidersSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _target, _canHitAFighterMultipleTimes, _delayBeforeCanHitFighterAgain,
           _useAttackSpeedForDelay, _applyOnFirstHitOnly, _overrideColliderBridges, _colliderBridges)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;

 private:
  ValidTargetsType _target = ValidTargetsType::OppositeTeams;
  bool _canHitAFighterMultipleTimes = false;
  float _delayBeforeCanHitFighterAgain = 0;
  bool _useAttackSpeedForDelay = false;
  bool _applyOnFirstHitOnly = false;
  bool _overrideColliderBridges = false;
  std::vector<Ref<ColliderBridge>> _colliderBridges;  // in place of the caster's own

  OriginPtr _effectsOriginExtraData;
  std::vector<Ref<FighterEntity>> _hitFighters;
  uint32_t _executions = 0;
  bool _effectsAppliedOnce = false;

  void Check(engine::Collider& other);
  Routine AllowAnotherHit(Ref<FighterEntity> fighter, float delay, uint32_t execution);
};

// Acts on everybody inside in each physics step.
class CollidersOverTimeSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _duration)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
  void SkillInterrupted(const Ref<FighterEntity>& target) override;
  void SkillFinished(const Ref<FighterEntity>& target) override;

 private:
  float _duration = 0;
  std::vector<Ref<FighterEntity>> _fightersInCollider;
  engine::RoutineHandle _applyEffects;

  void OnEnter(engine::Collider& other);
  void OnExit(engine::Collider& other);
  Routine ApplyEffects(OriginPtr origin, Done onBehaviourEnd);
};

}  // namespace game
