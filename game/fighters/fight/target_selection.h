#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/fields.h"
#include "engine/physics/shape.h"
#include "game/core/engine_types.h"
#include "game/fighters/fighter_team.h"

namespace game {

class FighterEntity;

enum class ValidTargetsType {
  SameTeam = 0,
  OppositeTeams = 1,
  AlliesExceptCaster = 2,
  AllFightersExceptTeamNone = 3,
  AllFightersExceptCasterAndTeamNone = 4,
  EnemiesExceptOriginTarget = 5,
  EnemyProjectiles = 6,  // never a fighter
  TeamNeutral = 7,
  EnemiesExceptOriginTargetOncePerOrigin = 8,
  OriginTarget = 9,
  TeamNone = 10,
  PlayerTeam = 11
};

enum class LineOfSightType {
  None = 0,
  LineOfSight = 1,      // no projectile wall between
  UnobstructedPath = 2  // no wall and no hole
};

// What a place has to be made of. The floor holds a rule for each.
enum class ArrivalLayers {
  FloorNoHolesNoWall = 0,
  Floor = 1,
  Walls = 2,
  Any = 3,
  FloorOrHolesNoWall = 4,
  FloorNoHolesNoWallNoFighter = 5,
  NoFighter = 6
};

enum class FirstValueTriedMethod { Random = 0, SmallestFirst = 1, MiddleFirst = 2, LargestFirst = 3 };
enum class AngleType { RelativeToCaster = 0, RelativeToVectorDown = 1 };
enum class AroundTargetAdjustmentPriority { DistanceFirst = 0, AngleFirst = 1 };
enum class RequiredArrivalAreaType { Circle = 0, Capsule = 1 };

// Where a free place is looked for on the way to a target. The distances count from the caster.
struct CasterToTargetValidPositionParameters {
  AUTHORED(engine::None, MinDistanceFromTarget, MaxDistanceFromTarget, FirstDistanceTriedMethod,
           ArrivalLayers, RequiredLineOfSightType, AreaType, RequiredRadius, RequiredSize, CapsuleDirection)

  float MinDistanceFromTarget = 0, MaxDistanceFromTarget = 0;
  FirstValueTriedMethod FirstDistanceTriedMethod = FirstValueTriedMethod::Random;
  game::ArrivalLayers ArrivalLayers = game::ArrivalLayers::FloorNoHolesNoWall;
  LineOfSightType RequiredLineOfSightType = LineOfSightType::None;
  RequiredArrivalAreaType AreaType = RequiredArrivalAreaType::Circle;
  float RequiredRadius = 0;
  Vec2 RequiredSize;
  engine::CapsuleDirection CapsuleDirection = engine::CapsuleDirection::Vertical;
};

// Where it is looked for around a target: a part of a ring. Angle 0 lies beyond the target.
struct AroundTargetValidPositionParameters : CasterToTargetValidPositionParameters {
  AUTHORED(CasterToTargetValidPositionParameters, MinAngleWithTarget, MaxAngleWithTarget, AbsoluteAngle,
           FirstAngleTriedMethod, AdjustmentPriority)

  float MinAngleWithTarget = -180, MaxAngleWithTarget = 180;
  AngleType AbsoluteAngle = AngleType::RelativeToCaster;  // what angle 0 points along
  FirstValueTriedMethod FirstAngleTriedMethod = FirstValueTriedMethod::Random;
  AroundTargetAdjustmentPriority AdjustmentPriority = AroundTargetAdjustmentPriority::DistanceFirst;
};

// Who fights whom, who is aimed at, what can be seen, and where there is room. A fighter is where its torso
// is.
namespace TargetSelectionUtils {

using Fighters = std::vector<Ref<FighterEntity>>;

std::span<const FighterTeam> OppositeTeams(FighterTeam team);
bool IsOppositeTeam(FighterTeam team, FighterTeam targetTeam);
bool IsTargetValid(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                   ValidTargetsType validTargets, const std::string& originId = {},
                   const Ref<FighterEntity>& originTarget = {});
bool IsTargetValid(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                   std::span<const ValidTargetsType> validTargets, const std::string& originId = {},
                   const Ref<FighterEntity>& originTarget = {});

// The best target among those that the team fights, or none. A negative distance is no bound. With angles,
// who lies within a smaller one from the preferred direction comes first, and who lies within none is left
// out.
Ref<FighterEntity> TryGetTarget(Vec2 origin, FighterTeam casterTeam, float minDistance, float maxDistance,
                                LineOfSightType lineOfSightType, Vec2 preferredDirection = {},
                                std::span<const float> angles = {});

// All that are in range, the best first, seen or not.
Fighters GetPotentialTargets(Vec2 origin, std::span<const FighterTeam> targetTeams, float minDistance,
                             float maxDistance, Vec2 preferredDirection = {},
                             bool ignoreUntargetable = false);
Fighters GetPotentialTargets(const Ref<FighterEntity>& caster, Vec2 origin, ValidTargetsType targetsType,
                             float minDistance, float maxDistance, Vec2 preferredDirection = {},
                             const std::string& originId = {}, const Ref<FighterEntity>& originTarget = {},
                             bool ignoreUntargetable = false);

bool HasLineOfSight(Vec2 origin, Vec2 target, LineOfSightType lineOfSightType);

std::optional<Vec2> TryGetValidPositionAroundTarget(Vec2 casterPosition, Vec2 casterDirection,
                                                    Vec2 targetPosition,
                                                    const AroundTargetValidPositionParameters& parameters);
std::optional<Vec2> TryGetValidPositionBetweenCasterAndTarget(
    Vec2 casterPosition, Vec2 targetPosition, const CasterToTargetValidPositionParameters& parameters,
    int maxAdjustments);

bool CheckIfOnCorrectLayer(Vec2 position, ArrivalLayers arrivalLayers, float radius);
bool CheckIfOnCorrectLayer(Vec2 position, ArrivalLayers arrivalLayers, Vec2 size,
                           engine::CapsuleDirection capsuleDirection);

// Throws the dice.
bool CalculateIfCriticalHit(float critAttribute, float bonusCritChance, const Ref<FighterEntity>& target);

}  // namespace TargetSelectionUtils

}  // namespace game
