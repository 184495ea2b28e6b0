#include "game/fighters/fight/target_selection.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/errors.h"
#include "engine/physics/physics.h"
#include "engine/rounding.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/core/texts/string_extensions.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game::TargetSelectionUtils {

using engine::ArgumentOutOfRange;
using engine::Physics;

namespace {

constexpr float CosineOfPreferred = 0.9238795f;  // within 22.5 degrees

// Who may be aimed at from a place, and how near and well placed it is.
struct Aim {
  Vec2 origin;
  float minDistance, maxDistance;
  Vec2 preferredDirection;  // of length 1, or none
  bool ignoreUntargetable = false;

  Aim(Vec2 origin, float minDistance, float maxDistance, Vec2 preferredDirection,
      bool ignoreUntargetable = false)
      : origin(origin),
        minDistance(minDistance),
        maxDistance(maxDistance),
        preferredDirection(preferredDirection.Normalized()),
        ignoreUntargetable(ignoreUntargetable) {}

  bool CanChoose(const FighterEntity& fighter) const {
    return !fighter.IsDead() &&
           (ignoreUntargetable || fighter.HarmAuthorizer.CanReceive(FighterHarmType::Targetable));
  }
  bool IsInRange(float squaredDistance) const {
    return (minDistance < 0 || squaredDistance >= minDistance * minDistance) &&
           (maxDistance < 0 || squaredDistance <= maxDistance * maxDistance);
  }
  // 1 straight ahead; also when nothing is preferred, and for who stands right there.
  float Cosine(Vec2 way) const {
    bool hasAngle = preferredDirection != Vec2() && way != Vec2();
    return hasAngle ? std::clamp(engine::Dot(preferredDirection, way.Normalized()), -1.f, 1.f) : 1;
  }
  int Rank(Vec2 way) const { return Cosine(way) > CosineOfPreferred ? 0 : 1; }
  // The first angle that it lies in, or none.
  std::optional<int> Rank(Vec2 way, std::span<const float> angles) const {
    float angle = std::acos(Cosine(way)) * engine::Degrees;
    for (size_t i = 0; i < angles.size(); ++i)
      if (angles[i] >= 360 || (preferredDirection != Vec2() && angle <= angles[i] + 0.0001f))
        return static_cast<int>(i);
    return {};
  }
};

template <class IsWanted>
Fighters Ordered(const Aim& aim, const IsWanted& isWanted) {
  struct Candidate {
    Ref<FighterEntity> Fighter;
    int Rank;
    float SquaredDistance;
  };
  std::vector<Candidate> candidates;
  if (Managers::Fighters)
    for (const auto& fighter : Managers::Fighters->Fighters()) {
      if (!fighter || !isWanted(fighter) || !aim.CanChoose(*fighter)) continue;
      Vec2 way = fighter->Torso() - aim.origin;
      float distance = way.SquaredLength();
      if (aim.IsInRange(distance)) candidates.push_back({fighter, aim.Rank(way), distance});
    }
  std::ranges::stable_sort(candidates, {}, [](const Candidate& candidate) {
    return std::pair(candidate.Rank, candidate.SquaredDistance);
  });
  Fighters fighters;
  for (const auto& candidate : candidates) fighters.push_back(candidate.Fighter);
  return fighters;
}

bool IsThereRoom(Vec2 position, const CasterToTargetValidPositionParameters& parameters) {
  switch (parameters.AreaType) {
    case RequiredArrivalAreaType::Circle:
      return CheckIfOnCorrectLayer(position, parameters.ArrivalLayers, parameters.RequiredRadius);
    case RequiredArrivalAreaType::Capsule:
      return CheckIfOnCorrectLayer(position, parameters.ArrivalLayers, parameters.RequiredSize,
                                   parameters.CapsuleDirection);
  }
  throw ArgumentOutOfRange("AreaType", parameters.AreaType);
}

float FirstValue(FirstValueTriedMethod method, float min, float max, const char* name) {
  switch (method) {
    case FirstValueTriedMethod::Random:
      return RandomRange(min, max);
    case FirstValueTriedMethod::SmallestFirst:
      return min;
    case FirstValueTriedMethod::MiddleFirst:
      return (min + max) / 2;
    case FirstValueTriedMethod::LargestFirst:
      return max;
  }
  throw ArgumentOutOfRange(name, method);
}

// Values from one end of a range to the other, which go on at the first end.
struct Steps {
  float first, min, range, step;
  int count;

  Steps(FirstValueTriedMethod method, float min, float max, float finest, const char* name)
      : first(FirstValue(method, min, max, name)),
        min(min),
        range(std::max(max - min, 0.f)),
        step(method == FirstValueTriedMethod::LargestFirst ? -1.f : 1.f),
        count(std::max(1, static_cast<int>(std::ceil(range / finest)))) {}

  void SetCount(int newCount) {
    count = newCount;
    step = std::copysign(range / static_cast<float>(count), step);
  }
  float After(float value) const {
    return range > 0 ? min + MiscMath::TrueModulo(value + step - min, range) : min;
  }
};

constexpr int MostPoints = 48;

// Makes both coarser, until there are few enough points.
void Limit(Steps& distances, Steps& angles) {
  int far = distances.count, round = angles.count;
  if (far * round > MostPoints) {
    float factor = std::sqrt(static_cast<float>(MostPoints) / static_cast<float>(far * round));
    far = std::clamp(engine::RoundHalfEven(factor * static_cast<float>(far)), 1, std::min(far, MostPoints));
    round = std::clamp(MostPoints / far, 1, round);
  }
  distances.SetCount(far);
  angles.SetCount(round);
}

}  // namespace

std::span<const FighterTeam> OppositeTeams(FighterTeam team) {
  using enum FighterTeam;
  static constexpr FighterTeam OfPlayer[] = {Enemy, Neutral}, OfEnemy[] = {Player}, OfNeutral[] = {Enemy},
                               OfNone[] = {Player, Enemy, Neutral};
  switch (team) {
    case Player:
      return OfPlayer;
    case Enemy:
      return OfEnemy;
    case Neutral:
      return OfNeutral;
    case None:
      return OfNone;
  }
  throw ArgumentOutOfRange("team", team);
}

bool IsOppositeTeam(FighterTeam team, FighterTeam targetTeam) {
  return Contains(OppositeTeams(team), targetTeam);
}

bool IsTargetValid(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                   ValidTargetsType validTargets, const std::string& originId,
                   const Ref<FighterEntity>& originTarget) {
  if (!caster || !target) return false;
  bool isSameTeam = caster->Team == target->Team;
  auto isOpposite = [&] { return IsOppositeTeam(caster->Team, target->Team); };
  auto isNew = [&] { return IsBlank(originId) || !Contains(target->AppliedOriginIds, originId); };
  switch (validTargets) {
    case ValidTargetsType::SameTeam:
      return isSameTeam;
    case ValidTargetsType::OppositeTeams:
      return isOpposite();
    case ValidTargetsType::AlliesExceptCaster:
      return isSameTeam && target != caster;
    case ValidTargetsType::AllFightersExceptTeamNone:
      return target->Team != FighterTeam::None;
    case ValidTargetsType::AllFightersExceptCasterAndTeamNone:
      return target != caster && target->Team != FighterTeam::None;
    case ValidTargetsType::EnemiesExceptOriginTarget:
      return isOpposite() && target != originTarget;
    case ValidTargetsType::EnemyProjectiles:
      return false;
    case ValidTargetsType::TeamNeutral:
      return target->Team == FighterTeam::Neutral;
    case ValidTargetsType::EnemiesExceptOriginTargetOncePerOrigin:
      return isOpposite() && target != originTarget && isNew();
    case ValidTargetsType::OriginTarget:
      return target == originTarget;
    case ValidTargetsType::TeamNone:
      return target->Team == FighterTeam::None;
    case ValidTargetsType::PlayerTeam:
      return target->Team == FighterTeam::Player;
  }
  throw ArgumentOutOfRange("validTargets", validTargets);
}

bool IsTargetValid(const Ref<FighterEntity>& caster, const Ref<FighterEntity>& target,
                   std::span<const ValidTargetsType> validTargets, const std::string& originId,
                   const Ref<FighterEntity>& originTarget) {
  return std::ranges::any_of(
      validTargets, [&](auto type) { return IsTargetValid(caster, target, type, originId, originTarget); });
}

Ref<FighterEntity> TryGetTarget(Vec2 origin, FighterTeam casterTeam, float minDistance, float maxDistance,
                                LineOfSightType lineOfSightType, Vec2 preferredDirection,
                                std::span<const float> angles) {
  if (!Managers::Fighters) return {};
  Aim aim(origin, minDistance, maxDistance, preferredDirection);
  Ref<FighterEntity> best;
  std::pair bestPlace(std::numeric_limits<int>::max(), std::numeric_limits<float>::infinity());
  for (const auto& fighter : Managers::Fighters->Fighters()) {
    if (!fighter || !IsOppositeTeam(casterTeam, fighter->Team) || !aim.CanChoose(*fighter)) continue;
    Vec2 torso = fighter->Torso(), way = torso - origin;
    auto rank = angles.empty() ? aim.Rank(way) : aim.Rank(way, angles);
    if (!rank || !aim.IsInRange(way.SquaredLength())) continue;
    std::pair place(*rank, way.SquaredLength());
    if (place >= bestPlace || !HasLineOfSight(origin, torso, lineOfSightType)) continue;
    best = fighter;
    bestPlace = place;
  }
  return best;
}

Fighters GetPotentialTargets(Vec2 origin, std::span<const FighterTeam> targetTeams, float minDistance,
                             float maxDistance, Vec2 preferredDirection, bool ignoreUntargetable) {
  return Ordered({origin, minDistance, maxDistance, preferredDirection, ignoreUntargetable},
                 [&](const auto& fighter) { return Contains(targetTeams, fighter->Team); });
}

Fighters GetPotentialTargets(const Ref<FighterEntity>& caster, Vec2 origin, ValidTargetsType targetsType,
                             float minDistance, float maxDistance, Vec2 preferredDirection,
                             const std::string& originId, const Ref<FighterEntity>& originTarget,
                             bool ignoreUntargetable) {
  return Ordered({origin, minDistance, maxDistance, preferredDirection, ignoreUntargetable},
                 [&](const auto& fighter) {
                   return IsTargetValid(caster, fighter, targetsType, originId, originTarget);
                 });
}

bool HasLineOfSight(Vec2 origin, Vec2 target, LineOfSightType lineOfSightType) {
  switch (lineOfSightType) {
    case LineOfSightType::None:
      return true;
    case LineOfSightType::LineOfSight:
      return !Physics::Current().CastLine(origin, target, engine::LayerMask::Of({"ProjectileWall"}));
    case LineOfSightType::UnobstructedPath:
      return !Physics::Current().CastCircle(origin, 0.1f, target - origin, engine::Distance(origin, target),
                                            engine::LayerMask::Of({"Walls", "Holes"}));
  }
  throw engine::ArgumentInvalid("Line of sight type not supported");
}

namespace {
// Where an angle of 0 leads from the target.
Vec2 DirectionOfAngles(AngleType type, Vec2 casterPosition, Vec2 casterDirection, Vec2 targetPosition) {
  Vec2 direction;
  switch (type) {
    case AngleType::RelativeToVectorDown:
      break;
    case AngleType::RelativeToCaster:
      direction = targetPosition == casterPosition ? casterDirection : targetPosition - casterPosition;
      break;
    default:
      throw ArgumentOutOfRange("AbsoluteAngle", type);
  }
  return direction == Vec2() ? Vec2{0, -1} : direction.Normalized();
}
}  // namespace

std::optional<Vec2> TryGetValidPositionAroundTarget(Vec2 casterPosition, Vec2 casterDirection,
                                                    Vec2 targetPosition,
                                                    const AroundTargetValidPositionParameters& parameters) {
  constexpr float FinestDistance = 0.25f, FinestAngle = 10;
  float minDistance = parameters.MinDistanceFromTarget, maxDistance = parameters.MaxDistanceFromTarget;
  Steps distances(parameters.FirstDistanceTriedMethod, minDistance, maxDistance, FinestDistance,
                  "FirstDistanceTriedMethod");
  Steps angles(parameters.FirstAngleTriedMethod, parameters.MinAngleWithTarget, parameters.MaxAngleWithTarget,
               FinestAngle, "FirstAngleTriedMethod");
  Limit(distances, angles);

  Vec2 reference =
      DirectionOfAngles(parameters.AbsoluteAngle, casterPosition, casterDirection, targetPosition);
  auto isValid = [&](Vec2 point) {
    float distance = engine::Distance(point, targetPosition);
    return distance >= minDistance - 0.01f && distance <= maxDistance + 0.01f &&
           IsThereRoom(point, parameters) &&
           HasLineOfSight(point, targetPosition, parameters.RequiredLineOfSightType);
  };
  bool isDistanceFirst = parameters.AdjustmentPriority == AroundTargetAdjustmentPriority::DistanceFirst;
  if (!isDistanceFirst && parameters.AdjustmentPriority != AroundTargetAdjustmentPriority::AngleFirst)
    throw ArgumentOutOfRange("AdjustmentPriority", parameters.AdjustmentPriority);
  const Steps &outer = isDistanceFirst ? angles : distances, &inner = isDistanceFirst ? distances : angles;

  float slow = outer.first;
  for (int i = 0; i < outer.count; ++i, slow = outer.After(slow)) {
    float fast = inner.first;
    for (int j = 0; j < inner.count; ++j, fast = inner.After(fast)) {
      auto [distance, angle] = isDistanceFirst ? std::pair(fast, slow) : std::pair(slow, fast);
      Vec2 point = targetPosition + reference.Rotated(angle) * distance;
      if (isValid(point)) return point;
    }
  }
  return {};
}

std::optional<Vec2> TryGetValidPositionBetweenCasterAndTarget(
    Vec2 casterPosition, Vec2 targetPosition, const CasterToTargetValidPositionParameters& parameters,
    int maxAdjustments) {
  Steps distances(parameters.FirstDistanceTriedMethod, parameters.MinDistanceFromTarget,
                  parameters.MaxDistanceFromTarget, 1, "FirstDistanceTriedMethod");
  distances.SetCount(distances.range > 0 ? maxAdjustments : 1);
  Vec2 direction = (targetPosition - casterPosition).Normalized();
  float distance = distances.first;
  for (int i = 0; i < distances.count; ++i, distance = distances.After(distance)) {
    Vec2 point = casterPosition + direction * distance;
    if (IsThereRoom(point, parameters) &&
        HasLineOfSight(point, targetPosition, parameters.RequiredLineOfSightType))
      return point;
  }
  return {};
}

namespace {
constexpr float Thinnest = 0.001f;

template <class Touches>
bool SatisfiesRule(ArrivalLayers arrivalLayers, const Touches& touches) {
  auto rule = FightFloor::ArrivalRuleOf(arrivalLayers);
  return rule && (!rule->ChecksRequired || touches(rule->Required)) &&
         (!rule->ChecksUnauthorized || !touches(rule->Unauthorized));
}
}  // namespace

bool CheckIfOnCorrectLayer(Vec2 position, ArrivalLayers arrivalLayers, float radius) {
  return SatisfiesRule(arrivalLayers, [&](engine::LayerMask layers) {
    engine::Collider* found[1];
    return Physics::Current().OverlapCircle(position, std::max(radius, Thinnest), layers, found) > 0;
  });
}

bool CheckIfOnCorrectLayer(Vec2 position, ArrivalLayers arrivalLayers, Vec2 size,
                           engine::CapsuleDirection capsuleDirection) {
  size = {std::max(size.x, Thinnest), std::max(size.y, Thinnest)};
  return SatisfiesRule(arrivalLayers, [&](engine::LayerMask layers) {
    engine::Collider* found[1];
    return Physics::Current().OverlapCapsule(position, size, capsuleDirection, layers, found) > 0;
  });
}

bool CalculateIfCriticalHit(float critAttribute, float bonusCritChance, const Ref<FighterEntity>& target) {
  float received = target ? target->AdditionalReceivedCritChance : 0;
  return RandomRange(0.f, 100.f) < critAttribute + bonusCritChance + received;
}

}  // namespace game::TargetSelectionUtils
