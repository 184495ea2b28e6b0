#include <string>

#include "engine/errors.h"
#include "engine/navigation/nav_agent.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/floor_manager.h"
#include "game/player/npc_entity.h"
#include "game/player/pet_entity.h"
#include "game/player/player_manager.h"
#include "game/story/cutscenes/cutscene_action.h"
#include "game/story/cutscenes/cutscenes_manager.h"

// Steps in which actors come, go, turn and do something.

namespace game {

using namespace engine;

namespace {

void PuffSmoke(Vec2 place) {
  if (auto smoke = Managers::Fx->CutsceneActorSmokeEffect())
    Managers::Fx->InstantiateStaticParticleInWorldSpace({smoke}, place, 0, {});
}

}  // namespace

// Puts an actor somewhere. Who isn't here yet comes.
class InitializeActorCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor, _position, _direction, _playSmokeAnimation, _animationOnInitialize)

  Routine ExecuteAction() override {
    Vec2 place = Managers::Cutscenes->PlaceHere(_position);
    switch (_actor) {
      case CutsceneActor::ActivePet:
        if (auto pet = Managers::Player->ActivePet) {
          pet->TeleportToPosition(place);
          pet->LookInDirection(_direction);
        }
        co_return;
      case CutsceneActor::Player:
        CurrentPlayerFighter()->Movement->TeleportToPosition(place);
        break;
      default:
        PutNpc(place);
    }
    Managers::Cutscenes->FighterHere(_actor).Animations->TurnToDirection(_direction, false);
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
  CutscenesWaypoint _position{};
  FighterDirectionType _direction{};
  bool _playSmokeAnimation = false;
  std::string _animationOnInitialize;

  void PutNpc(Vec2 place) const {
    auto fighter = Managers::Cutscenes->GetActorFighter(_actor);
    if (_playSmokeAnimation) PuffSmoke(place);
    if (fighter) {
      fighter->Movement->TeleportToPosition(place);
      if (fighter->Shadow) fighter->Shadow->Owner().SetActive(true);
    } else {
      fighter = Managers::Cutscenes->SpawnNpcActor(_actor, place)->Fighter;
    }
    fighter->Animations->PlayAnimation(_animationOnInitialize, "", true);
  }
};
CUTSCENE_ACTION(InitializeActor, InitializeActorCutsceneActionConfig);

// Out of sight, but still here.
class HideActorCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor, _playSmokeAnimation)

  Routine ExecuteAction() override {
    auto fighter = Managers::Cutscenes->GetActorFighter(_actor);
    if (!fighter) co_return;
    if (_playSmokeAnimation) PuffSmoke(fighter->Owner().Position());
    fighter->Animations->PlayAnimation("Hide", "", true, true);
    if (fighter->Shadow) fighter->Shadow->Owner().SetActive(false);
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
  bool _playSmokeAnimation = false;
};
CUTSCENE_ACTION(HideActor, HideActorCutsceneActionConfig);

class ClearActiveActorNpcCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor)

  Routine ExecuteAction() override {
    if (auto* npc = Managers::Cutscenes->GetActiveNpc(_actor)) Managers::Cutscenes->CleanupActiveNpc(*npc);
    co_return;
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
};
CUTSCENE_ACTION(ClearActiveActorNpc, ClearActiveActorNpcCutsceneActionConfig);

class LookInDirectionCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  enum class LookType { Cardinal = 0, Actor = 1 };
  AUTHORED(ICutsceneActionConfig, _actor, _lookType, _direction, _actorToLookAt)

  Routine ExecuteAction() override {
    for (const auto& fighter : Managers::Cutscenes->GetActorFighters(_actor)) {
      switch (_lookType) {
        case LookType::Cardinal:
          fighter->Animations->TurnToDirection(_direction, false);
          break;
        case LookType::Actor:
          fighter->Direction->LookAt(Managers::Cutscenes->FighterHere(_actorToLookAt), false);
          break;
        default:
          throw ArgumentOutOfRange("_lookType", _lookType);
      }
    }
    co_return;
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
  LookType _lookType = LookType::Cardinal;
  FighterDirectionType _direction{};
  CutsceneActor _actorToLookAt = CutsceneActor::Player;
};
CUTSCENE_ACTION(LookInDirection, LookInDirectionCutsceneActionConfig);

// Who stands in the hub plays it too.
class TriggerAnimationCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor, _animationTrigger)

  Routine ExecuteAction() override {
    if (_actor == CutsceneActor::RoomEnemies) {
      for (const auto& fighter : Managers::Cutscenes->GetActorFighters(_actor))
        fighter->Animations->PlayAnimation(_animationTrigger, "", true);
    } else if (_actor == CutsceneActor::ActivePet) {
      if (auto pet = Managers::Player->ActivePet) pet->PlayAnimation(_animationTrigger);
    } else if (auto fighter = Managers::Cutscenes->GetActorFighter(_actor)) {
      fighter->Animations->PlayAnimation(_animationTrigger, "", true, true);
    } else if (auto* setup = Managers::Cutscenes->GetActorCurrentSceneSetup(_actor)) {
      if (setup->ActorInScene())
        for (auto* animator : setup->ActorInScene()->FindAll<Animator>())
          animator->SetTrigger(_animationTrigger);
    }
    co_return;
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
  std::string _animationTrigger;
};
CUTSCENE_ACTION(TriggerAnimation, TriggerAnimationCutsceneActionConfig);

// Without colliders one neither moves nor is in anybody's way.
class ToggleActorCollidersCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor, _toggle)

  Routine ExecuteAction() override {
    Managers::Cutscenes->FighterHere(_actor).Movement->FreezeAndRemoveCollisions(!_toggle);
    co_return;
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;
  bool _toggle = false;
};
CUTSCENE_ACTION(ToggleActorColliders, ToggleActorCollidersCutsceneActionConfig);

// So that it finds itself on the ground that was just changed.
class RestartNpcAgentCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _actor)

  Routine ExecuteAction() override {
    auto agent = Agent();
    if (!agent) co_return;
    constexpr float Off = 0.1f;  // seconds
    agent->SetEnabled(false);
    co_await Seconds(Off);
    if (agent) agent->SetEnabled(true);
  }

 private:
  CutsceneActor _actor = CutsceneActor::Player;

  Ref<NavAgent> Agent() const {
    if (_actor == CutsceneActor::ActivePet) {
      auto pet = Managers::Player->ActivePet;
      return pet ? pet->NavMeshAgent() : nullptr;
    }
    auto* npc = Managers::Cutscenes->GetActiveNpc(_actor);
    return npc && npc->NpcEntity ? npc->NpcEntity->Find<NavAgent>() : nullptr;
  }
};
CUTSCENE_ACTION(RestartNpcAgent, RestartNpcAgentCutsceneActionConfig);

}  // namespace game
