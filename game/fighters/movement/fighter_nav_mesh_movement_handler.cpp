#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterNavMeshMovementHandler);

void FighterNavMeshMovementHandler::OnCreated() {
  AFighterMovementHandler::OnCreated();
  _navMeshAgent = Find<NavAgent>();
  if (_navMeshAgent) _initialNavMeshAgentKind = _navMeshAgent->Kind;
}

void FighterNavMeshMovementHandler::OnStarted() {
  SetNavMeshParameters(SpeedOf(Fighter()->Attributes[AttributeType::MovementSpeed]), {});
  Fighter()->Attributes.AddAttributeChangedCallback(
      AttributeType::MovementSpeed, {this, &FighterNavMeshMovementHandler::OnMovementSpeedChanged});
}

void FighterNavMeshMovementHandler::OnMovementSpeedChanged(const AttributeChange& change) {
  SetNavMeshParameters(SpeedOf(change.NewValue), {});
}

bool FighterNavMeshMovementHandler::CanMove() const { return static_cast<bool>(_navMeshAgent); }

bool FighterNavMeshMovementHandler::IsNavMeshAgentActiveAndEnabled() const {
  return _navMeshAgent && _navMeshAgent->IsActiveAndEnabled();
}

void FighterNavMeshMovementHandler::OnPhysicsStep() {
  bool isHeld = !IsMovingFixedly() && !Fighter()->ActionsAuthorizer.CanPerform(FighterActionType::Move);
  if (isHeld && _navMeshAgent) _navMeshAgent->SetVelocity({});
  AFighterMovementHandler::OnPhysicsStep();
  if (_alwaysLookInVelocityDirection) LookInVelocityDirection(false);
}

// Who stands still goes on looking where it looked.
void FighterNavMeshMovementHandler::LookInVelocityDirection(bool instant) {
  if (Vec2 velocity = Velocity(); velocity != Vec2() && Fighter()->Direction)
    Fighter()->Direction->LookInDirection(velocity, instant);
}

// Without one the agent follows its path.
void FighterNavMeshMovementHandler::ApplyVelocity(Vec2 velocity) {
  if (velocity != Vec2() && IsNavMeshAgentActiveAndEnabled()) _navMeshAgent->SetVelocity(velocity);
}

Vec2 FighterNavMeshMovementHandler::Velocity() const {
  return IsNavMeshAgentActiveAndEnabled() ? _navMeshAgent->Velocity() : Vec2();
}

void FighterNavMeshMovementHandler::TeleportToPosition(Vec2 position) {
  if (IsNavMeshAgentActiveAndEnabled())
    _navMeshAgent->Warp(position);
  else
    Owner().SetPosition(position);
}

void FighterNavMeshMovementHandler::StopMovement() {
  if (!IsNavMeshAgentActiveAndEnabled()) return;
  _navMeshAgent->IsStopped = false;
  _navMeshAgent->ClearPath();
  _navMeshAgent->SetVelocity({});
}

void FighterNavMeshMovementHandler::SetDestination(Vec2 destination) {
  if (IsNavMeshAgentActiveAndEnabled()) _destination.Send(*_navMeshAgent, destination);
}

bool FighterNavMeshMovementHandler::HasArrived() const {
  return IsNavMeshAgentActiveAndEnabled() && _navMeshAgent->HasArrived();
}

void FighterNavMeshMovementHandler::ResetPath() {
  _destination.Forget();
  if (IsNavMeshAgentActiveAndEnabled()) _navMeshAgent->ClearPath();
}

void FighterNavMeshMovementHandler::SetNavMeshParameters(std::optional<float> speed,
                                                         std::optional<float> stoppingDistance,
                                                         std::optional<bool> autoBraking) {
  if (!_navMeshAgent) return;
  if (speed) _navMeshAgent->Speed = *speed;
  if (stoppingDistance) _navMeshAgent->StoppingDistance = *stoppingDistance;
  if (autoBraking) _navMeshAgent->AutoBraking = *autoBraking;
}

Routine FighterNavMeshMovementHandler::MoveFighterToPosition(Vec2 destination, float distanceFromWaypoint,
                                                             Done onArrived) {
  SetNavMeshParameters({}, 0);  // whatever it kept off before
  while (!Fighter()->IsDead() && Distance(Owner().Position(), destination) > distanceFromWaypoint) {
    LookInVelocityDirection(false);
    SetDestination(destination);
    co_await NextFrame();
  }
  ResetPath();
  if (onArrived) onArrived();
}

void FighterNavMeshMovementHandler::FreezeAndRemoveCollisions(bool freeze) {
  StopMovement();
  if (_navMeshAgent) _navMeshAgent->SetEnabled(!freeze);
  AFighterMovementHandler::FreezeAndRemoveCollisions(freeze);
}

void FighterNavMeshMovementHandler::AllowGapAndFightersCrossing() {
  AFighterMovementHandler::AllowGapAndFightersCrossing();
  if (_navMeshAgent) _navMeshAgent->Kind = NavKind::Flyers;
}

void FighterNavMeshMovementHandler::ForbidGapAndFightersCrossing() {
  AFighterMovementHandler::ForbidGapAndFightersCrossing();
  if (_navMeshAgent) _navMeshAgent->Kind = _initialNavMeshAgentKind;
}

}  // namespace game
