#pragma once

#include "game/combat/skills/skill_behaviour.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/fight/target_selection.h"

// Behaviours that act on the caster, or go by what it does and what is done to it.

namespace game {

class FighterNavMeshMovementHandler;
struct ReceivedHit;

class ApplyEffectsToSelfSkillBehaviour : public WaitingSkillBehaviour {
 public:
  AUTHORED(WaitingSkillBehaviour, _filterScalingLevel, _minLevel, _maxLevel, _filterStatusOnSelf, _status,
           _minStacks, _maxStacks)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;

 private:
  bool _filterScalingLevel = false;
  int _minLevel = 0, _maxLevel = 0;
  bool _filterStatusOnSelf = false;
  StatusPicker _status;
  int _minStacks = 0, _maxStacks = 0;

  bool IsMeant(const EffectsOriginExtraData& origin) const;
};

// Waits for the end of what its caster is doing, good or bad.
class ApplyEffectsOnSkillEndSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
  void SkillInterrupted(const Ref<FighterEntity>& target) override;
  void SkillFinished(const Ref<FighterEntity>& target) override;

 private:
  Ref<FighterEntity> _target;
  OriginPtr _effectsOriginExtraData;     // while it waits
  std::unique_ptr<engine::Object> _ear;  // hears the end while it waits
  bool _isSkillFinished = false;

  void OnSkillEnd();
};

// Strikes back at whoever hits the caster, until the recovery.
class ApplyOnHitReceivedSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _applyOnce)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
  void SkillInterrupted(const Ref<FighterEntity>& target) override;
  void SkillAnimationFinished(const Ref<FighterEntity>& target) override;
  void SkillFinished(const Ref<FighterEntity>& target) override;

 private:
  bool _applyOnce = false;
  OriginPtr _effectsOriginExtraData;
  bool _hasBeenAlreadyHit = false, _isStrikingBack = false;

  void OnHitReceived(const ReceivedHit& hit);
  void StopListening();
};

class ApplyOverDistanceSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _distanceThreshold)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
  void SkillInterrupted(const Ref<FighterEntity>& target) override;
  void SkillAnimationFinished(const Ref<FighterEntity>& target) override;
  void SkillFinished(const Ref<FighterEntity>& target) override;
  void OnUpdate() override;

 private:
  float _distanceThreshold = 1;
  Ref<FighterEntity> _target;
  OriginPtr _effectsOriginExtraData;  // while it counts
  Vec2 _lastPosition;
  float _distanceTravelled = 0;
};

// Walks the caster while its effects go on.
class ApplyEffectsWhileMovingSkillBehaviour : public SkillBehaviour {
 public:
  enum class TargetType { Player = 0, AroundPlayer = 1, AroundSelf = 2, AwayFromPlayer = 3 };
  enum class LookTowardsType { Player = 0, Target = 1 };
  enum class EndCondition { SkillFinished = 0, Duration = 1 };

  AUTHORED(SkillBehaviour, _target, _aroundTargetValidPosition, _awayDistance, _angleLeeway, _lookTowards,
           _endCondition, _duration, _scaleOnAttackSpeed)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
  void SkillInterrupted(const Ref<FighterEntity>& target) override;
  void SkillFinished(const Ref<FighterEntity>& target) override;

 private:
  TargetType _target = TargetType::Player;
  AroundTargetValidPositionParameters _aroundTargetValidPosition;
  float _awayDistance = 0, _angleLeeway = 30;
  LookTowardsType _lookTowards = LookTowardsType::Player;
  EndCondition _endCondition = EndCondition::SkillFinished;
  float _duration = 0;
  bool _scaleOnAttackSpeed = false;

  engine::RoutineHandle _movement;

  Vec2 FindDestination(const FighterEntity& player) const;
  Routine Move(Ref<FighterNavMeshMovementHandler> movement, Ref<FighterEntity> player, Vec2 destination,
               double end);
  void StopMoving();
};

}  // namespace game
