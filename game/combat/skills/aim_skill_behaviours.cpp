#include "game/combat/skills/aim_skill_behaviours.h"

#include <algorithm>
#include <cmath>

#include "engine/template.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AimForTargetSkillBehaviour);
REGISTER_TYPE(AimForNewClosestTargetSkillBehaviour);
REGISTER_TYPE(AimForMultipleTargetsSkillBehaviour);
REGISTER_TYPE(AimForSpecificDistanceTargetSkillBehavior);
REGISTER_TYPE(ApplyOneEffectToTargetSkillBehaviour);

void AimForTargetSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin,
                                                  Done onBehaviourEnd) {
  if (_lookTowardsTarget && Lives(target))
    Fighter->Direction->LookInDirection(
        target->GraphicsCenter(_graphicsHeight) - Fighter->GraphicsCenter(_graphicsHeight), false);
  ApplyThenGoOn(target, origin, onBehaviourEnd);
}

void AimForNewClosestTargetSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                            Done onBehaviourEnd) {
  ApplyThenGoOn(
      Fighter->TryGetTarget(_minRange, _maxRange, _lineOfSightType, Fighter->Direction->CurrentDirection()),
      origin, onBehaviourEnd);
}

void AimForMultipleTargetsSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin,
                                                           Done onBehaviourEnd) {
  auto targets = FindTargets(target);
  if (targets.empty()) targets.emplace_back();
  for (const auto& each : targets) ApplyEffectsSequentially(each, origin);
  onBehaviourEnd();
}

TargetSelectionUtils::Fighters AimForMultipleTargetsSkillBehaviour::FindTargets(
    const Ref<FighterEntity>& target) const {
  using TargetSelectionUtils::HasLineOfSight;
  bool isAroundTarget = _distanceOrigin == EffectTargetType::Target;
  if (!isAroundTarget && _distanceOrigin != EffectTargetType::Caster)
    throw ArgumentOutOfRange("_distanceOrigin", _distanceOrigin);
  const auto& middle = isAroundTarget && target ? target : Fighter;
  auto targets = TargetSelectionUtils::GetPotentialTargets(
      Fighter, middle->GraphicsCenter(_graphicsHeight), _targets, _minDistanceToTarget, _maxDistanceToTarget,
      {}, {}, {}, _ignoreUntargetable);
  Vec2 torso = Fighter->Torso();
  bool hasRange = isAroundTarget && (_minDistanceToCaster > 0 || _maxDistanceToCaster > 0);
  std::erase_if(targets, [&](const Ref<FighterEntity>& each) {
    float distance = Distance(torso, each->Torso());
    return !HasLineOfSight(torso, each->Torso(), _lineOfSightType) ||
           (hasRange && (distance < _minDistanceToCaster || distance > _maxDistanceToCaster));
  });
  if (_maxAmountOfTargets > 0 && static_cast<int>(targets.size()) > _maxAmountOfTargets)
    targets.resize(static_cast<size_t>(_maxAmountOfTargets));
  return targets;
}

int AimForSpecificDistanceTargetSkillBehavior::Chosen(int count) const {
  if (_distancePosition < count || !_cycleBackToClosestTargets || count == 0) return _distancePosition;
  return _forceDistancePositionOnCycle ? _cycledDistancePosition : _distancePosition % count;
}

void AimForSpecificDistanceTargetSkillBehavior::ExecuteBehaviour(Ref<FighterEntity>, OriginPtr origin,
                                                                 Done onBehaviourEnd) {
  Vec2 torso = Fighter->Torso(), facing = Fighter->Direction->CurrentDirection();
  auto targets = TargetSelectionUtils::GetPotentialTargets(
      torso, TargetSelectionUtils::OppositeTeams(Fighter->Team), _minDistanceToTarget, _maxDistanceToTarget);
  std::erase_if(targets, [&](const Ref<FighterEntity>& each) {
    if (!TargetSelectionUtils::HasLineOfSight(torso, each->Torso(), _lineOfSightType)) return true;
    Vec2 way = each->Torso() - torso;
    float angle = way == Vec2() || facing == Vec2() ? 0 : std::abs(MiscMath::AngleWithVector(way, facing));
    return _filterEnemiesOnAngle && (angle < _minAngleToTarget || angle > _maxAngleToTarget);
  });
  int count = static_cast<int>(targets.size()), chosen = Chosen(count);
  if (chosen >= 0 && chosen < count) ApplyEffectsSequentially(targets[static_cast<size_t>(chosen)], origin);
  onBehaviourEnd();
}

void ApplyOneEffectToTargetSkillBehaviour::ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin,
                                                            Done onBehaviourEnd) {
  if (CombatEffects.empty()) return onBehaviourEnd();
  ApplyOnlyOneEffect(target, origin, WaitsForEffects() ? onBehaviourEnd : Done(),
                     RandomElement(CombatEffects));
  if (!WaitsForEffects()) onBehaviourEnd();
}

}  // namespace game
