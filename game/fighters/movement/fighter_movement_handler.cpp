#include "game/fighters/movement/fighter_movement_handler.h"

#include <algorithm>
#include <cmath>

#include "engine/layers.h"
#include "engine/physics/physics.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/fight/fight_floor.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"

namespace game {

using namespace engine;

namespace {

constexpr float Leeway = 1;            // that a jump may go farther to land
constexpr float LongestOffGround = 5;  // seconds
constexpr float TimeBetweenChecks = 1;

int Layer(std::string_view name) { return LayerTable::Current().Named(name); }

bool Touches(Vec2 center, Vec2 size, CapsuleDirection direction, LayerMask layers) {
  Collider* found[1];
  return Physics::Current().OverlapCapsule(center, size, direction, layers, found) > 0;
}

// Where the room lays its first reward. Without one its middle, around which rooms are built.
Vec2 SafePlace() { return FightFloor::RewardPlace().value_or(Vec2()); }

}  // namespace

void AFighterMovementHandler::OnCreated() {
  _fighter = Owner().FindInParents<FighterEntity>();
  _rigidBody = Find<Body>();
  if (_rigidBody) _bodyTypeAtStart = _rigidBody->Type;
  if (const auto& terrain = _fighter->TerrainMovementCollider) {
    int layer = terrain->Owner().Layer();
    _isFloatingFighter = layer == Layer("FloatingFighterMovementCollider") ||
                         layer == Layer("FloatingTerrainMovementCollider");
  }
}

void AFighterMovementHandler::OnEnabled() {
  if (_terrainCollider) _groundWatch = StartRoutine(WatchGround());
}

float AFighterMovementHandler::WalkingSpeed() const {
  return SpeedOf(_fighter->Attributes[AttributeType::MovementSpeed]) * (IsSprinting ? SprintFactor : 1);
}

bool AFighterMovementHandler::CanWalk() const {
  return !IsMovingFixedly() && _fighter->ActionsAuthorizer.CanPerform(FighterActionType::Move);
}

void AFighterMovementHandler::MoveInDirection(Vec2 movementDirection, Vec2 lookDirection) {
  if (!CanWalk()) return;
  if (_fighter->Direction) _fighter->Direction->LookInDirection(lookDirection, false);
  _walk = movementDirection * WalkingSpeed();
  _walkFrame = GameClock.frame;
}

void AFighterMovementHandler::MoveToDirection(Vec2 direction, float speed) {
  if (IsMovingFixedly() || !_fighter->HarmAuthorizer.CanReceive(FighterHarmType::Displacement)) return;
  _velocityDuringCurrentFrame += direction.Normalized() * speed;
}

// A frame may hold several steps or none: the walk of the last one counts for each of them, and not twice.
void AFighterMovementHandler::OnPhysicsStep() {
  Vec2 velocity = std::exchange(_velocityDuringCurrentFrame, {});
  if (GameClock.frame <= _walkFrame + 1 && CanWalk()) velocity += _walk;
  ApplyVelocity(velocity);
}

void AFighterMovementHandler::OnDisabled() {
  StopRoutine(_groundWatch);
  StopFixedMovement();
  _velocityDuringCurrentFrame = _walk = {};
}

Routine UntilFinished(StartedMovement movement) {
  if (!movement.IsFinished()) co_await Until([movement] { return movement.IsFinished(); });
}

StartedMovement AFighterMovementHandler::StartFixedMovementWithDistanceLimit(const FixedMovement& movement,
                                                                             float speed, float distance) {
  return StartFixedMovementWithDurationLimit(movement, speed,
                                             MiscMath::GetTimeFromDistanceAndSpeed(speed, distance));
}

StartedMovement AFighterMovementHandler::StartFixedMovementWithDistanceAndDuration(
    const FixedMovement& movement, float distance, float duration) {
  return StartFixedMovementWithDurationLimit(movement, distance / duration, duration);
}

StartedMovement AFighterMovementHandler::StartFixedMovementWithDurationLimit(const FixedMovement& movement,
                                                                             float speed, float duration) {
  bool leadsSomewhere = std::isfinite(speed) && speed != 0 && std::isfinite(duration) && duration > 0 &&
                        movement.Direction.IsFinite();
  if (!leadsSomewhere || !CanMove() || !IsActiveAndEnabled()) return {};
  auto data = std::make_shared<FixedMovementData>(movement, duration);
  data->Movement.Direction = movement.Direction.Normalized() * (speed < 0 ? -1.f : 1.f);

  // What it loses while it speeds up and slows down, it gains in between.
  float rampUp = std::max(0.f, movement.RampUpDuration), rampDown = std::max(0.f, movement.RampDownDuration);
  float distance = std::abs(speed) * (duration + (rampUp + rampDown) / 2);
  if (movement.CrossGaps) {
    float landing = LandingDistance(data->Movement.Direction, distance);
    distance = std::max(distance, landing);
    data->GapCrossingDuration = landing / distance * duration;
    if (landing > 0) {
      _isCrossing = true;
      AllowGapAndFightersCrossing();
    }
  }
  data->Speed = distance / duration;
  _fixedMovementsData.push_back(data);
  if (_fixedMovementRoutine.expired()) _fixedMovementRoutine = StartRoutine(RunFixedMovements());
  return StartedMovement(data);
}

// The last step may be a part of one, and so may the last one over gaps: it comes down where it can land, not
// a little farther.
Vec2 AFighterMovementHandler::FixedMovementData::NextStep(bool rampsDown) {
  float end = CrossesNow() ? GapCrossingDuration : Duration;
  float time = std::min(Clock::PhysicsStep, end - Elapsed);
  float middle = Elapsed + time / 2, left = Duration - middle, factor = 1;
  if (rampsDown && Movement.RampDownDuration > left)
    factor = left / Movement.RampDownDuration;
  else if (middle < Movement.RampUpDuration)
    factor = middle / Movement.RampUpDuration;
  Elapsed += time;
  return Movement.Direction * (Speed * factor * time / Clock::PhysicsStep);
}

Routine AFighterMovementHandler::RunFixedMovements() {
  _fighter->ActionsAuthorizer.AddActionBlockers(ActionBlockerOrigin::External, {FighterActionType::Move});
  _isMoveBlocked = true;
  while (!_fixedMovementsData.empty()) {
    for (auto& movement : _fixedMovementsData)
      _velocityDuringCurrentFrame += movement->NextStep(_isFloatingFighter);
    co_await PhysicsStep();
    std::erase_if(_fixedMovementsData, [](const auto& movement) { return movement->IsOver(); });
    UpdateCrossing();
  }
  StopFixedMovement();
}

void AFighterMovementHandler::UpdateCrossing() {
  bool stillCrosses =
      std::ranges::any_of(_fixedMovementsData, [](const auto& movement) { return movement->CrossesNow(); });
  if (!stillCrosses && std::exchange(_isCrossing, false)) ForbidGapAndFightersCrossing();
}

void AFighterMovementHandler::OnFighterInterrupted() {
  std::erase_if(_fixedMovementsData,
                [](const auto& movement) { return movement->Movement.CanBeInterrupted; });
}

void AFighterMovementHandler::StopFixedMovement() {
  if (std::exchange(_isMoveBlocked, false) && _fighter)
    _fighter->ActionsAuthorizer.RemoveActionBlockers(ActionBlockerOrigin::External,
                                                     {FighterActionType::Move});
  StopRoutine(_fixedMovementRoutine);
  _velocityDuringCurrentFrame = {};
  _fixedMovementsData.clear();
  UpdateCrossing();
  StopMovement();
}

void AFighterMovementHandler::ToggleCollisions(bool on) {
  if (_movementCollidersParent) _movementCollidersParent->SetActive(on);
}

void AFighterMovementHandler::FreezeAndRemoveCollisions(bool freeze) {
  if (_rigidBody) {
    _rigidBody->FreezePosition = freeze;
    _rigidBody->FreezeRotation = true;
    _rigidBody->SetVelocity({});
    _rigidBody->Type = freeze ? BodyType::Kinematic : _bodyTypeAtStart;
    _rigidBody->SetEnabled(!freeze);
  }
  ToggleCollisions(!freeze);
}

void AFighterMovementHandler::AllowGapAndFightersCrossing() {
  if (!_isFloatingFighter && _fighter->TerrainMovementCollider)
    _fighter->TerrainMovementCollider->Owner().SetLayer(Layer("FloatingTerrainMovementCollider"));
  if (_fighter->FighterMovementCollider) _fighter->FighterMovementCollider->SetEnabled(false);
}

void AFighterMovementHandler::ForbidGapAndFightersCrossing() {
  if (!_isFloatingFighter && _fighter->TerrainMovementCollider)
    _fighter->TerrainMovementCollider->Owner().SetLayer(Layer("GroundedTerrainMovementCollider"));
  if (_fighter->FighterMovementCollider) _fighter->FighterMovementCollider->SetEnabled(true);
}

Vec2 AFighterMovementHandler::FighterColliderPosition() const {
  return _terrainCollider ? _terrainCollider->Center() : Vec2();
}

float AFighterMovementHandler::CharacterCollisionRadius() const {
  return (std::min(_terrainCollider->Size.x, _terrainCollider->Size.y) - 0.01f) * 0.5f + 0.2f;
}

// How far a jump of this length may carry the fighter over gaps: to where it lands, a little farther, or less
// far. 0 when there is nowhere to land.
float AFighterMovementHandler::LandingDistance(Vec2 direction, float distance) const {
  if (!_terrainCollider) return 0;
  auto& physics = Physics::Current();
  Vec2 origin = FighterColliderPosition(), size = _terrainCollider->Size + Vec2{0.05f, 0.05f};
  auto capsule = _terrainCollider->Direction;

  Vec2 landing = origin + direction * distance;
  std::vector<CastHit> walls;
  if (physics.CastCapsule(origin, size, capsule, direction, distance, LayerMask::Of({"Walls"}), &walls)) {
    float thickness = std::max(_terrainCollider->Size.x, _terrainCollider->Size.y) / 2 + 0.01f;
    landing = walls.front().Center - direction * thickness;
  }
  auto isOn = [&](std::initializer_list<std::string_view> layers) {
    return Touches(landing, size, capsule, LayerMask::Of(layers));
  };
  if (isOn({"Floor"}) && !isOn({"Walls", "Holes", "GroundedFighterMovementCollider"}))
    return Distance(origin, landing);

  AroundTargetValidPositionParameters beyond;
  beyond.MaxDistanceFromTarget = Leeway;
  beyond.FirstDistanceTriedMethod = beyond.FirstAngleTriedMethod = FirstValueTriedMethod::SmallestFirst;
  beyond.MinAngleWithTarget = beyond.MaxAngleWithTarget = 180;
  beyond.ArrivalLayers = ArrivalLayers::FloorNoHolesNoWallNoFighter;
  beyond.AreaType = RequiredArrivalAreaType::Capsule;
  beyond.RequiredSize = size;
  beyond.CapsuleDirection = capsule;
  auto place = TargetSelectionUtils::TryGetValidPositionAroundTarget(landing + direction * Leeway, direction,
                                                                     landing, beyond);
  if (!place) {
    auto before = beyond;
    before.MaxDistanceFromTarget = Distance(origin, landing);
    place = TargetSelectionUtils::TryGetValidPositionAroundTarget(origin, -direction, landing, before);
  }
  return place ? Distance(origin, *place) : 0;
}

bool AFighterMovementHandler::IsOnGround() const {
  auto valid = _isFloatingFighter ? LayerMask::Of({"Floor", "Holes"}) : LayerMask::Of({"Floor"});
  auto blocking = _isFloatingFighter ? LayerMask::Of({"Walls"}) : LayerMask::Of({"Walls", "Holes"});
  Vec2 place = FighterColliderPosition(), size = _terrainCollider->Size;
  auto capsule = _terrainCollider->Direction;
  return Touches(place, size, capsule, valid) && !Touches(place, size * 0.9f, capsule, blocking);
}

// Whoever was pushed where nobody can stand gets out again after a while.
Routine AFighterMovementHandler::WatchGround() {
  float timeOffGround = 0;
  co_await NextFrame();  // by then it has started
  for (;;) {
    bool canBeChecked =
        FightFloor::Exists() && _movementCollidersParent && _movementCollidersParent->IsActive();
    if (!canBeChecked) {
      co_await Seconds(TimeBetweenChecks);
    } else if (IsOnGround()) {
      timeOffGround = 0;
      co_await Seconds(TimeBetweenChecks);
    } else {
      timeOffGround += GameClock.delta;
      if (timeOffGround > LongestOffGround) {
        ReturnToGround();
        timeOffGround = 0;
      }
      co_await NextFrame();
    }
  }
}

void AFighterMovementHandler::ReturnToGround() {
  Vec2 place = FighterColliderPosition();
  Vec2 goal = SafePlace();
  CasterToTargetValidPositionParameters onTheWay;
  onTheWay.MaxDistanceFromTarget = Distance(place, goal);
  onTheWay.FirstDistanceTriedMethod = FirstValueTriedMethod::SmallestFirst;
  onTheWay.ArrivalLayers = ArrivalLayers::FloorNoHolesNoWallNoFighter;
  onTheWay.AreaType = RequiredArrivalAreaType::Capsule;
  onTheWay.RequiredSize = _terrainCollider->Size;
  onTheWay.CapsuleDirection = _terrainCollider->Direction;
  auto found = TargetSelectionUtils::TryGetValidPositionBetweenCasterAndTarget(place, goal, onTheWay, 20);
  TeleportToPosition(found.value_or(goal) - (place - Owner().Position()));
}

}  // namespace game
