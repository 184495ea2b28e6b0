#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/effects/value_scaling.h"
#include "game/core/terms/cutscenes_waypoint.h"
#include "game/core/terms/fighter_direction_type.h"
#include "game/fighters/feedback/hit_reactions.h"
#include "game/fighters/fight/target_selection.h"

namespace engine {
class AnimationClip;
}

// Effects that move fighters, or stop them.

namespace game {

// Moves the caster, and times the end of its animation so that both come to rest together.
class DashCombatEffect : public CombatEffect {
 public:
  AUTHORED(CombatEffect, _duration, _useAttackSpeed, _rampUpSpeed, _rampUpSpeedDuration, _rampDownSpeed,
           _rampDownSpeedDuration, _canCrossGaps, _canBeInterrupted, _usesNonLoopingAnimation,
           _startAnimation, _endAnimation)

  void SkillInterrupted(Ref<FighterEntity> caster, Ref<FighterEntity> target) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  float Duration(const EffectsOriginExtraData& origin) const;
  float EndAnimationLength() const;
  // Lets the looping part of an animation come to its end, where the skill has one.
  void ContinueAnimation(const Ref<FighterEntity>& caster, float delay, const std::string& weaponEvent);
  Routine Dash(Ref<FighterEntity> caster, Vec2 direction, float distance, float duration);
  uint32_t Interruptions() const { return _interruptions; }

  float _duration = 0;
  bool _useAttackSpeed = true;
  bool _rampUpSpeed = false, _rampDownSpeed = false;
  float _rampUpSpeedDuration = 0, _rampDownSpeedDuration = 0;
  bool _canCrossGaps = false;  // and go through fighters
  bool _canBeInterrupted = false;

 private:
  bool _usesNonLoopingAnimation = false;
  Ref<engine::AnimationClip> _startAnimation, _endAnimation;

  uint32_t _interruptions = 0;
  engine::RoutineHandle _continuation;
  Routine TriggerAnimationContinuation(Ref<FighterEntity> caster, float delay, std::string weaponEvent);
};

class MoveForwardCombatEffect : public DashCombatEffect {
 public:
  AUTHORED(DashCombatEffect, _moveInCardinalDirection, _delay, _distance)
  MoveForwardCombatEffect() { _canBeInterrupted = true; }
  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;

 private:
  bool _moveInCardinalDirection = false;
  float _delay = 0, _distance = 0;
};

class MoveToTargetCombatEffect : public DashCombatEffect {
 public:
  enum class MoveToTargetEndCondition { RandomPositionAroundTarget = 0, DistanceFromTarget = 1 };
  AUTHORED(DashCombatEffect, _endCondition, _validPositionParameters, _finalDistanceFromTarget,
           _capTravelledDistance, _maxTravelledDistance, _fixedDistanceIfNoTarget, _lookInDirection)
  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;

 private:
  MoveToTargetEndCondition _endCondition = MoveToTargetEndCondition::RandomPositionAroundTarget;
  AroundTargetValidPositionParameters _validPositionParameters;
  float _finalDistanceFromTarget = 0;
  bool _capTravelledDistance = false;
  float _maxTravelledDistance = 0;
  float _fixedDistanceIfNoTarget = 0;  // where it looks
  bool _lookInDirection = false;

  struct Way {
    Vec2 Direction;
    float Distance;
  };
  Way FindWay(const FighterEntity& caster, const Ref<FighterEntity>& target) const;
};

class PullEnemyCombatEffect : public CombatEffect {
 public:
  enum class PullType {
    TowardsCaster = 0,
    TowardsInstantiator = 1,  // the object of this effect
    TowardsInstantiatorForwardVector = 2,
    TowardsCasterForwardVector = 3,
    TowardsOriginGenericParameter = 4
  };
  AUTHORED(CombatEffect, _speed, _pullType, _finalDistance)
  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;

 private:
  SelectableScalingFloat _speed;
  PullType _pullType = PullType::TowardsCaster;
  float _finalDistance = 0;

  struct Pull {
    Vec2 Direction;
    float Distance;
  };
  Pull FindPull(const Ref<FighterEntity>& caster, const FighterEntity& target,
                const EffectsOriginExtraData& origin) const;
  Pull PullTo(const FighterEntity& target, Vec2 goal) const;
  Pull PullTowardsForwardVector(const FighterEntity& target, Vec2 origin, Vec2 forward) const;
};

// Pulls for one moment: a steady pull applies it again and again.
class AttractFightersCombatEffect : public InstantCombatEffect {
 public:
  enum class AttractionOrigin { Caster = 0, Instantiator = 1, SceneObject = 2 };
  AUTHORED(InstantCombatEffect, _attractionForce, _attractionOrigin, _attractionSceneObject)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  float _attractionForce = 0;
  AttractionOrigin _attractionOrigin = AttractionOrigin::Caster;
  Ref<engine::SceneObject> _attractionSceneObject;

  Vec2 AttractionPoint(const Ref<FighterEntity>& caster) const;
};

class TeleportSelfCombatEffect : public CombatEffect {
 public:
  enum class TeleportTarget { Position = 0, Waypoint = 1 };
  AUTHORED(CombatEffect, _target, _validPositionParameters, _validPositionParametersIfNoTarget, _waypoint,
           _delay, _lookInDirection, _direction)
  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;

 private:
  TeleportTarget _target = TeleportTarget::Position;
  AroundTargetValidPositionParameters _validPositionParameters, _validPositionParametersIfNoTarget;
  CutscenesWaypoint _waypoint{};
  float _delay = -1;
  bool _lookInDirection = false;
  FighterDirectionType _direction = FighterDirectionType::Down;

  std::optional<Vec2> FindPlace(const FighterEntity& caster, const Ref<FighterEntity>& target) const;
  void Teleport(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target) const;
};

class InterruptCombatEffect : public InstantCombatEffect {
 public:
  enum class TargetType { Target = 0, Caster = 1 };
  AUTHORED(InstantCombatEffect, _forceInterruption, _target)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  bool _forceInterruption = false;
  TargetType _target = TargetType::Target;
};

class InterruptOwnMovementsCombatEffect : public InstantCombatEffect {
 public:
  AUTHORED(InstantCombatEffect)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;
};

class ApplyKnockbackCombatEffect : public InstantCombatEffect {
 public:
  enum class KnockbackOrigin {
    Caster = 0,        // pulls towards it
    ObjectForward = 1  // pushes where the effect points
  };
  AUTHORED(InstantCombatEffect, _knockback, _knockbackOrigin)

 protected:
  void Apply(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
             const OriginPtr& origin) override;

 private:
  KnockbackConfig _knockback;
  KnockbackOrigin _knockbackOrigin = KnockbackOrigin::Caster;

  Vec2 Direction(const Ref<FighterEntity>& caster, const FighterEntity& target) const;
};

}  // namespace game
