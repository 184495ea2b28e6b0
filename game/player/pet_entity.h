#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "game/core/engine_types.h"
#include "game/core/terms/fighter_direction_type.h"
#include "game/fighters/movement/nav_destination.h"

namespace game {

class LootableInventoryItemEntity;
class PetActionTrigger;
class PetSkinConfig;

enum class PetActionType {
  Wait = 0,
  FollowPlayer = 1,
  Combat = 2,
  Celebrate = 3,
  Death = 4,
  DeathPortal = 5,
  Interact = 6,
  IdleSpecial = 7
};

// The pet that walks beside the player and fetches what lies on the floor. It takes no part in fights.
class PetEntity : public engine::Component {
 public:
  AUTHORED(engine::Component)

  enum class FollowTypes { Normal = 0, Close = 1 };

  void StartAction(PetActionType actionType);
  void SetFollowType(FollowTypes followType) { _followType = followType; }

  void InitializePetConfig(Ref<PetSkinConfig> config);
  void InitializeForHub();
  void InitializeForNewRun();
  void RestoreCurrentRunState() { InitializeForNewRun(); }

  void TeleportToPosition(Vec2 position);
  void TeleportBesidePlayer(Vec2 offset);
  engine::RoutineHandle MoveToPosition(Vec2 position, float stoppingDistance);  // ends when it is there
  void LookInDirection(Vec2 direction) { _currentDirection = direction.Normalized(); }
  void LookInDirection(FighterDirectionType direction);
  void PlayAnimation(const std::string& name) { _animator->Play(name); }
  void PlayPetSound(float chance);  // from 0 to 1; a negative one is certain

  float Speed() const { return _navMeshAgent->Speed; }
  void SetSpeed(float attribute);  // as fighters have it

  const Ref<engine::NavAgent>& NavMeshAgent() const { return _navMeshAgent; }
  const Ref<PetSkinConfig>& Config() const { return _config; }
  PetActionType CurrentAction() const { return _currentActionType; }
  Vec2 CurrentDirection() const { return _currentDirection; }
  FighterDirectionType CurrentDirectionType() const;

  // The player came near to one, or went away from it.
  void ActionTriggerInRange(Ref<PetActionTrigger> trigger);
  void ActionTriggerOutOfRange(const Ref<PetActionTrigger>& trigger);

  void OnCreated() override;
  void OnEnabled() override;
  void OnUpdate() override;
  void OnPhysicsStep() override;

 private:
  enum class InteractionState {
    Moving = 0,
    StartInteracting = 1,
    Interacting = 2,
    StartEnding = 3,
    Ending = 4
  };

  Ref<engine::Animator> _animator;
  Ref<engine::NavAgent> _navMeshAgent;
  Ref<PetSkinConfig> _config;
  PetActionType _currentActionType = PetActionType::Wait;
  FollowTypes _followType = FollowTypes::Normal;
  Vec2 _currentDirection{0, -1};
  engine::RoutineHandle _movementCoroutine;
  engine::RoutineHandle _actionCoroutine;  // what the action does over time; it ends with the action

  NavDestination _destination;
  Ref<LootableInventoryItemEntity> _targetLootableEntity;
  std::optional<Vec2> _targetCombatPosition;  // while it walks there

  float _idleSpecialStationaryDuration = 0;
  double _nextIdleSpecialAllowedTime = 0;
  FollowTypes _followTypeBeforeIdleSpecial = FollowTypes::Normal;

  Ref<PetActionTrigger> _actionTrigger;
  InteractionState _interactionState = InteractionState::Moving;
  bool _actionTriggerOutOfRange = false;
  std::optional<double> _interactionEndTime;  // of the clip, once its length is known

  void LeaveAction();
  void Follow();
  bool FetchLoot();  // false when there is none
  void KeepLooseDistance();
  void Interact();
  bool IsInteractionClipOver();
  bool IsFarFromPlayer(FollowTypes followType) const;

  void StartIdleSpecial();
  void FollowAgain();  // after that
  Routine LeaveIdleSpecial(float delay);
  Routine Celebrate();
  Routine MournPlayer();
  Routine Walk(Vec2 position, float stoppingDistance);

  void SetDestination(Vec2 position, float stoppingDistance);
  void Stop();
};

// A place where pets have something to do while the player is near.
class PetActionTrigger : public engine::Component {
 public:
  enum class PetActionType { Run = 0, Hub = 1 };

  AUTHORED(engine::Component, _filterValidPets, _validPets, _inRange, _outRange, _actionType)

  PetActionType ActionType() const { return _actionType; }

  void OnUpdate() override;
  void OnDestroyed() override;

 private:
  bool _filterValidPets = false;
  std::vector<Ref<PetSkinConfig>> _validPets;
  float _inRange = 4, _outRange = 6;
  PetActionType _actionType = PetActionType::Run;
  bool _triggerInRange = false;
};

}  // namespace game
