#include "game/player/pet_entity.h"

#include <algorithm>
#include <limits>

#include "engine/errors.h"
#include "engine/navigation/navigation.h"
#include "engine/random.h"
#include "engine/sound/sound.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/misc_math.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PetEntity);
REGISTER_TYPE(PetActionTrigger);

namespace {

constexpr float FollowStoppingDistance = 2, CloseFollowStoppingDistance = 0.5f;
constexpr float WalkingSpeed = 100, RunningSpeed = 200;
constexpr float StandsStillBelow = 0.05f;
constexpr float IdleSpecialAfter = 15, IdleSpecialCooldown = 30, IdleSpecialOutDelay = 1;
constexpr float ArrivalTolerance = 0.25f, InteractionDistance = 0.066f;
constexpr float CombatMinDistance = 2, CombatMaxDistance = 8;

Vec2 PlayerPosition() { return Managers::Player->Player()->Owner().Position(); }

}  // namespace

void PetEntity::OnCreated() {
  _animator = Owner().FindInChildren<Animator>();
  _navMeshAgent = Find<NavAgent>();
  SetSpeed(WalkingSpeed);
}

// Whoever was switched off has lost the routine that would have ended this.
void PetEntity::OnEnabled() {
  bool playsOnce = _currentActionType == PetActionType::IdleSpecial &&
                   _config->IdleSpecialType() == PetIdleSpecialType::OneShot;
  if (playsOnce || _currentActionType == PetActionType::Celebrate) StartAction(PetActionType::FollowPlayer);
}

void PetEntity::InitializePetConfig(Ref<PetSkinConfig> config) {
  _config = std::move(config);
  _animator->SetController(_config->FullAnimator());
}

void PetEntity::InitializeForHub() {
  TeleportBesidePlayer({-0.75f, 0});
  InitializeForNewRun();
}

void PetEntity::InitializeForNewRun() {
  PlayAnimation("Idle");
  StartAction(PetActionType::FollowPlayer);
}

void PetEntity::LookInDirection(FighterDirectionType direction) {
  _currentDirection = MiscMath::VectorFromDirection(direction);
}

FighterDirectionType PetEntity::CurrentDirectionType() const {
  return MiscMath::DirectionFromVector(_currentDirection);
}

void PetEntity::PlayPetSound(float chance) {
  bool isHeard = chance < 0 || chance > Random::Range(0.0f, 1.0f);
  if (isHeard && _config) Sound::PlayOnce(_config->PetSoundEvent());
}

void PetEntity::SetSpeed(float attribute) {
  _navMeshAgent->Speed = AFighterMovementHandler::SpeedOf(attribute);
}

void PetEntity::StartAction(PetActionType actionType) {
  LeaveAction();
  _currentActionType = actionType;
  switch (actionType) {
    case PetActionType::Wait:
      break;
    case PetActionType::FollowPlayer:
      _targetLootableEntity = nullptr;
      _navMeshAgent->AutoBraking = true;
      _followType = FollowTypes::Normal;
      _idleSpecialStationaryDuration = 0;
      break;
    case PetActionType::Combat:
      _targetCombatPosition.reset();
      _navMeshAgent->StoppingDistance = 0;
      break;
    case PetActionType::Celebrate:
      _actionCoroutine = StartRoutine(Celebrate());
      break;
    case PetActionType::Death:
      _actionCoroutine = StartRoutine(MournPlayer());
      break;
    case PetActionType::DeathPortal:
      PlayAnimation("DeathPortal");
      PlayPetSound(0.5f);
      break;
    case PetActionType::Interact:
      _targetLootableEntity = nullptr;
      _navMeshAgent->AutoBraking = false;
      _interactionState = InteractionState::Moving;
      break;
    case PetActionType::IdleSpecial:
      StartIdleSpecial();
      break;
    default:
      throw ArgumentOutOfRange("actionType", actionType);
  }
}

void PetEntity::LeaveAction() {
  StopRoutine(_actionCoroutine);
  switch (_currentActionType) {
    case PetActionType::Celebrate:
    case PetActionType::Death:
      StopRoutine(_movementCoroutine);
      SetSpeed(WalkingSpeed);
      Stop();
      break;
    case PetActionType::FollowPlayer:
    case PetActionType::Combat:
      Stop();
      break;
    case PetActionType::Interact:
      _animator->SetTrigger("FinishCurrentAnimation");
      break;
    case PetActionType::IdleSpecial:
      _idleSpecialStationaryDuration = 0;
      PlayAnimation("Idle");
      break;
    default:
      break;
  }
}

void PetEntity::OnUpdate() {
  if (!Managers::Player) return;
  switch (_currentActionType) {
    case PetActionType::Wait:
      LookInDirection(PlayerPosition() - Owner().Position());
      break;
    case PetActionType::FollowPlayer:
      Follow();
      break;
    case PetActionType::Combat:
      KeepLooseDistance();
      break;
    case PetActionType::Interact:
      Interact();
      break;
    case PetActionType::IdleSpecial:
      if (_config->IdleSpecialType() == PetIdleSpecialType::Loop && _actionCoroutine.expired() &&
          IsFarFromPlayer(_followTypeBeforeIdleSpecial))
        _actionCoroutine = StartRoutine(LeaveIdleSpecial(IdleSpecialOutDelay));
      break;
    default:
      break;  // their routines do it all
  }
}

void PetEntity::OnPhysicsStep() {
  Vec2 velocity = _navMeshAgent->Velocity();
  if (velocity.Length() > StandsStillBelow) _currentDirection = velocity.Normalized();
  _animator->SetFloat("Speed", velocity.Length() / AFighterMovementHandler::SpeedOf(WalkingSpeed));
  _animator->SetFloat("Direction", static_cast<float>(CurrentDirectionType()));
}

// Whatever lies on the floor calls it too.
bool PetEntity::IsFarFromPlayer(FollowTypes followType) const {
  float distance = followType == FollowTypes::Close ? CloseFollowStoppingDistance : FollowStoppingDistance;
  return !Managers::Player->FloorItemsToLoot.empty() ||
         Distance(Owner().Position(), PlayerPosition()) > distance;
}

void PetEntity::Follow() {
  if (!_navMeshAgent->IsOnSurface()) return;
  if (FetchLoot()) {
    _idleSpecialStationaryDuration = 0;
    return;
  }
  SetDestination(PlayerPosition(),
                 _followType == FollowTypes::Close ? CloseFollowStoppingDistance : FollowStoppingDistance);
  bool standsStill = !IsFarFromPlayer(_followType) && _navMeshAgent->Velocity().Length() <= StandsStillBelow;
  _idleSpecialStationaryDuration = standsStill ? _idleSpecialStationaryDuration + GameClock.delta : 0;
  if (_idleSpecialStationaryDuration >= IdleSpecialAfter && GameClock.now >= _nextIdleSpecialAllowedTime &&
      _config->IdleSpecialType() != PetIdleSpecialType::None)
    StartAction(PetActionType::IdleSpecial);
}

// The nearest first, of what it can get to.
bool PetEntity::FetchLoot() {
  const auto& loot = Managers::Player->FloorItemsToLoot;
  if (std::ranges::find(loot, _targetLootableEntity) == loot.end()) _targetLootableEntity = nullptr;
  if (!_targetLootableEntity) {
    float nearest = std::numeric_limits<float>::infinity();
    for (const auto& item : loot) {
      Vec2 place = item->Owner().Position();
      float distance = Distance(place, Owner().Position());
      if (distance >= nearest || !_navMeshAgent->CanReach(place)) continue;
      nearest = distance;
      _targetLootableEntity = item;
    }
  }
  if (!_targetLootableEntity) return false;
  SetDestination(_targetLootableEntity->Owner().Position(), 0);
  _targetCombatPosition.reset();
  return true;
}

void PetEntity::KeepLooseDistance() {
  if (FetchLoot()) return;
  float distance = Distance(Owner().Position(), PlayerPosition());
  if (distance > CombatMinDistance && distance < CombatMaxDistance) return;
  bool isOnItsWay =
      _targetCombatPosition && Distance(Owner().Position(), *_targetCombatPosition) > ArrivalTolerance;
  // A place that it can't reach, or no longer, is given up after a moment.
  if (isOnItsWay && (_navMeshAgent->HasCompletePath() || _destination.WasJustSent())) return;
  AroundTargetValidPositionParameters place;
  place.MinDistanceFromTarget = 3;
  place.MaxDistanceFromTarget = 7;
  place.MinAngleWithTarget = 0;
  place.MaxAngleWithTarget = 360;
  place.FirstAngleTriedMethod = FirstValueTriedMethod::Random;
  place.ArrivalLayers = ArrivalLayers::FloorNoHolesNoWallNoFighter;
  place.RequiredRadius = 0.5f;
  _targetCombatPosition = TargetSelectionUtils::TryGetValidPositionAroundTarget(
      Owner().Position(), _currentDirection, PlayerPosition(), place);
  if (_targetCombatPosition) SetDestination(*_targetCombatPosition, 0);
}

void PetEntity::StartIdleSpecial() {
  _followTypeBeforeIdleSpecial = _followType;
  auto type = _config->IdleSpecialType();
  if (type == PetIdleSpecialType::None) return FollowAgain();
  _idleSpecialStationaryDuration = 0;
  _nextIdleSpecialAllowedTime = GameClock.now + IdleSpecialCooldown;
  Stop();
  PlayAnimation(type == PetIdleSpecialType::Loop ? "IdleSpecial_Loop" : "IdleSpecial_OneShot");
  if (type == PetIdleSpecialType::OneShot)
    _actionCoroutine = StartRoutine(LeaveIdleSpecial(_config->IdleSpecialOneShotDuration()));
}

void PetEntity::FollowAgain() {
  StartAction(PetActionType::FollowPlayer);
  _followType = _followTypeBeforeIdleSpecial;
}

Routine PetEntity::LeaveIdleSpecial(float delay) {
  co_await Seconds(delay);
  FollowAgain();
}

Routine PetEntity::Celebrate() {
  SetSpeed(RunningSpeed);
  _animator->SetFloat("Celebrate", static_cast<float>(Random::Range(0, 2)));
  co_await Ended(MoveToPosition(PlayerPosition(), 1));
  PlayAnimation("Celebrate");
  if (!_config->HasSpecificCelebrateSound()) PlayPetSound(0.33f);
  co_await NextFrame();
  co_await Seconds(_animator->StateLength() + 0.5f);
  StartAction(PetActionType::FollowPlayer);
}

// It stays there.
Routine PetEntity::MournPlayer() {
  SetSpeed(RunningSpeed);
  co_await Ended(MoveToPosition(PlayerPosition(), 1.5f));
}

void PetEntity::TeleportToPosition(Vec2 position) {
  constexpr float OnTheFloor = 0.1f;
  Stop();
  if (Navigation::Exists() && Navigation::Current().Nearest(position, OnTheFloor))
    _navMeshAgent->Warp(position);
  else
    Owner().SetPosition(position);  // on a cushion, or a shelf
}

// Or where the player stands, since nothing leads out of a wall.
void PetEntity::TeleportBesidePlayer(Vec2 offset) {
  TeleportToPosition(PlayerPosition() + offset);
  if (!_navMeshAgent->IsOnSurface()) TeleportToPosition(PlayerPosition());
}

RoutineHandle PetEntity::MoveToPosition(Vec2 position, float stoppingDistance) {
  StopRoutine(_movementCoroutine);
  return _movementCoroutine = StartRoutine(Walk(position, stoppingDistance));
}

Routine PetEntity::Walk(Vec2 position, float stoppingDistance) {
  _navMeshAgent->AutoBraking = true;
  SetDestination(position, stoppingDistance);
  co_await Until([this, position, stoppingDistance] {
    return Distance(Owner().Position(), position) <= stoppingDistance + ArrivalTolerance ||
           _navMeshAgent->HasArrived();
  });
  Stop();
}

void PetEntity::SetDestination(Vec2 position, float stoppingDistance) {
  _navMeshAgent->StoppingDistance = stoppingDistance;
  _destination.Send(*_navMeshAgent, position);
}

void PetEntity::Stop() {
  _destination.Forget();
  _targetCombatPosition.reset();
  _navMeshAgent->ClearPath();
  _navMeshAgent->SetVelocity({});
}

void PetEntity::ActionTriggerInRange(Ref<PetActionTrigger> trigger) {
  _actionTrigger = trigger;
  _actionTriggerOutOfRange = false;
  if (_currentActionType != PetActionType::Interact) StartAction(PetActionType::Interact);
}

void PetEntity::ActionTriggerOutOfRange(const Ref<PetActionTrigger>& trigger) {
  if (trigger != _actionTrigger) return;
  _actionTriggerOutOfRange = true;
  if (_interactionState != InteractionState::Moving) return;
  _interactionState = InteractionState::Ending;  // it gives up
  _interactionEndTime = 0;
}

void PetEntity::Interact() {
  if (!_actionTrigger) return StartAction(PetActionType::FollowPlayer);
  bool isInHub = _actionTrigger->ActionType() == PetActionTrigger::PetActionType::Hub;
  Vec2 place = _actionTrigger->Owner().Position();
  switch (_interactionState) {
    case InteractionState::Moving:
      SetDestination(place, 0);
      if (Distance(Owner().Position(), place) > InteractionDistance) return;
      TeleportToPosition(place);
      PlayAnimation(isInHub ? "Interact_Hub_Start" : "Interact_Run_Start");
      _interactionEndTime.reset();
      _interactionState = InteractionState::StartInteracting;
      break;
    case InteractionState::StartInteracting:
      if (IsInteractionClipOver()) _interactionState = InteractionState::Interacting;
      break;
    case InteractionState::Interacting:
      if (_actionTriggerOutOfRange) _interactionState = InteractionState::StartEnding;
      break;
    case InteractionState::StartEnding:
      PlayAnimation(isInHub ? "Interact_Hub_End" : "Interact_Run_End");
      _interactionEndTime.reset();
      _interactionState = InteractionState::Ending;
      break;
    case InteractionState::Ending:
      if (IsInteractionClipOver()) StartAction(PetActionType::FollowPlayer);
      break;
  }
}

// Its length is known one frame after it began.
bool PetEntity::IsInteractionClipOver() {
  if (!_interactionEndTime) _interactionEndTime = GameClock.now + _animator->StateLength();
  return GameClock.now >= *_interactionEndTime;
}

void PetActionTrigger::OnUpdate() {
  auto pet = Managers::Player->ActivePet;
  if (!pet || (_filterValidPets && std::ranges::find(_validPets, pet->Config()) == _validPets.end())) return;
  float distance = Distance(PlayerPosition(), Owner().Position());
  if (!_triggerInRange && distance <= _inRange) {
    _triggerInRange = true;
    pet->ActionTriggerInRange(this);
  } else if (_triggerInRange && distance > _outRange) {
    _triggerInRange = false;
    pet->ActionTriggerOutOfRange(this);
  }
}

void PetActionTrigger::OnDestroyed() {
  if (Managers::Player->ActivePet) Managers::Player->ActivePet->ActionTriggerOutOfRange(this);
}

}  // namespace game
