#pragma once

#include "game/combat/skills/skill_behaviour.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/graphics_height.h"

// Behaviours that choose somebody to act on.

namespace game {

class AimForTargetSkillBehaviour : public WaitingSkillBehaviour {
 public:
  AUTHORED(WaitingSkillBehaviour, _lookTowardsTarget, _graphicsHeight)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;

 private:
  bool _lookTowardsTarget = false;
  GraphicsHeight _graphicsHeight = GraphicsHeight::Feet;
};

class AimForNewClosestTargetSkillBehaviour : public WaitingSkillBehaviour {
 public:
  AUTHORED(WaitingSkillBehaviour, _minRange, _maxRange, _lineOfSightType)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;

 private:
  float _minRange = 0, _maxRange = 0;
  LineOfSightType _lineOfSightType = LineOfSightType::None;
};

// Applies its effects to each target at the same time, or once to nobody.
class AimForMultipleTargetsSkillBehaviour : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _targets, _distanceOrigin, _graphicsHeight, _minDistanceToTarget,
           _maxDistanceToTarget, _minDistanceToCaster, _maxDistanceToCaster, _lineOfSightType,
           _maxAmountOfTargets, _ignoreUntargetable)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;

 private:
  ValidTargetsType _targets = ValidTargetsType::OppositeTeams;
  EffectTargetType _distanceOrigin = EffectTargetType::Caster;
  GraphicsHeight _graphicsHeight = GraphicsHeight::Torso;
  float _minDistanceToTarget = -1, _maxDistanceToTarget = -1;  // from the fighter in the middle
  float _minDistanceToCaster = -1, _maxDistanceToCaster = -1;  // when that is the target
  LineOfSightType _lineOfSightType = LineOfSightType::None;
  int _maxAmountOfTargets = -1;
  bool _ignoreUntargetable = false;

  TargetSelectionUtils::Fighters FindTargets(const Ref<FighterEntity>& target) const;
};

// Strikes the one who stands at a place in the order of distances.
class AimForSpecificDistanceTargetSkillBehavior : public SkillBehaviour {
 public:
  AUTHORED(SkillBehaviour, _minDistanceToTarget, _maxDistanceToTarget, _lineOfSightType,
           _filterEnemiesOnAngle, _minAngleToTarget, _maxAngleToTarget, _distancePosition,
           _cycleBackToClosestTargets, _forceDistancePositionOnCycle, _cycledDistancePosition)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;

 private:
  float _minDistanceToTarget = -1, _maxDistanceToTarget = 3;
  LineOfSightType _lineOfSightType = LineOfSightType::None;
  bool _filterEnemiesOnAngle = false;  // from where the caster looks
  float _minAngleToTarget = 0, _maxAngleToTarget = 180;
  int _distancePosition = 0;
  bool _cycleBackToClosestTargets = true;  // when there are not so many
  bool _forceDistancePositionOnCycle = false;
  int _cycledDistancePosition = 0;

  int Chosen(int count) const;  // of so many; it may not exist
};

class ApplyOneEffectToTargetSkillBehaviour : public WaitingSkillBehaviour {
 public:
  AUTHORED(WaitingSkillBehaviour)
  void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) override;
};

}  // namespace game
