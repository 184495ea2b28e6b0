#include <algorithm>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/navigation/nav_agent.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_nav_mesh_movement_handler.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_manager.h"
#include "game/player/npc_entity.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/item_kinds.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/dialogs/global_dialog_settings.h"
#include "game/story/scenario_manager.h"
#include "game/ui/framework/global_ui_manager.h"

// Who takes part in cutscenes, where, and how they get there.

namespace game {

using namespace engine;

REGISTER_TYPE(CutsceneWaypoint);

// Places.

std::optional<Vec2> CutscenesManager::GetWaypoint(CutscenesWaypoint waypoint) {
  using enum CutscenesWaypoint;
  if (auto room = CurrentRoom()) {
    const auto& entrance = *room->EntranceDoor;
    switch (waypoint) {
      case RunEntranceDoorStart:
        return entrance.WalkThroughStartPosition();
      case RunEntranceDoorEnd:
        return entrance.WalkThroughArrivalPosition();
      case RunEntranceDoorStartPet:
        return entrance.WalkThroughStartPosition() + Vec2{-0.8f, 0};
      case RunEntranceDoorEndPet:
        return entrance.WalkThroughArrivalPosition() + Vec2{-0.8f, 0.3f};
      case RunExitDoorStart:
        return room->ExitDoors.at(0)->Door->WalkThroughStartPosition();
      case RunExitDoorEnd:
        return room->ExitDoors.at(0)->Door->WalkThroughArrivalPosition();
      default:
        break;
    }
  }
  if (!_waypoints) {
    _waypoints.emplace();
    for (const auto& object : World::Current().Objects())
      for (auto* place : object->FindAll<CutsceneWaypoint>())
        _waypoints->emplace(place->Waypoint(), &place->Owner());
  }
  auto found = _waypoints->find(waypoint);
  if (found == _waypoints->end() || !found->second) return {};
  return found->second->Position();
}

// Actors.

namespace {

// The place of a boss among those of the room.
std::optional<size_t> BossIndex(CutsceneActor actor) {
  switch (actor) {
    case CutsceneActor::Boss0:
      return 0;
    case CutsceneActor::Boss1:
      return 1;
    case CutsceneActor::Boss2:
      return 2;
    default:
      return {};
  }
}

Ref<FighterEntity> FighterOf(const std::vector<Ref<EnemyEntity>>& bosses, size_t index) {
  if (index >= bosses.size() || !bosses[index] || !Lives(bosses[index]->Fighter)) return {};
  return bosses[index]->Fighter;
}

}  // namespace

Ref<FighterEntity> CutscenesManager::GetActorFighter(CutsceneActor actor) const {
  if (actor == CutsceneActor::Player) return CurrentPlayerFighter();
  if (auto index = BossIndex(actor)) {
    auto* room = dynamic_cast<FightBossRoomController*>(CurrentRoomController().get());
    if (!room) throw OperationInvalid(fmt::format("{} is only in a boss's room", NameOf(actor)));
    return FighterOf(room->Bosses(), *index);
  }
  auto* npc = GetActiveNpc(actor);
  return npc && npc->NpcEntity ? npc->NpcEntity->Fighter : Ref<FighterEntity>();
}

std::vector<Ref<FighterEntity>> CutscenesManager::GetActorFighters(CutsceneActor actor) const {
  if (actor != CutsceneActor::RoomEnemies) return {GetActorFighter(actor)};
  std::vector<Ref<FighterEntity>> fighters;
  if (auto* room = dynamic_cast<AFightRoomController*>(CurrentRoomController().get()))
    for (const auto& enemy : room->AliveEnemies)
      if (enemy) fighters.push_back(enemy->Fighter);
  return fighters;
}

Ref<SceneObject> CutscenesManager::GetActorGameObject(CutsceneActor actor) const {
  if (actor == CutsceneActor::RoomEnemies)
    throw OperationInvalid("Cannot select multiple actors this way for now.");
  if (auto index = BossIndex(actor)) {
    auto* room = dynamic_cast<AFightRoomController*>(CurrentRoomController().get());
    auto fighter = room ? FighterOf(room->AliveBosses(), *index) : Ref<FighterEntity>();
    return fighter ? &fighter->Owner() : nullptr;
  }
  if (actor == CutsceneActor::Player) return &CurrentPlayerFighter()->Owner();
  auto* npc = GetActiveNpc(actor);
  return npc && npc->NpcEntity ? &npc->NpcEntity->Owner() : nullptr;
}

Vec2 CutscenesManager::PlaceHere(CutscenesWaypoint waypoint) {
  auto place = GetWaypoint(waypoint);
  if (!place) throw OperationInvalid(fmt::format("There is no {} here", NameOf(waypoint)));
  return *place;
}

FighterEntity& CutscenesManager::FighterHere(CutsceneActor actor) const {
  auto fighter = GetActorFighter(actor);
  if (!fighter) throw OperationInvalid(fmt::format("{} isn't here", NameOf(actor)));
  return *fighter;
}

const ActiveNpcActor* CutscenesManager::GetActiveNpc(CutsceneActor actor) const {
  auto found = std::ranges::find(_activeNpcActors, actor, &ActiveNpcActor::Actor);
  return found == _activeNpcActors.end() ? nullptr : &*found;
}

const NpcActorSetup* CutscenesManager::GetActorCurrentSceneSetup(CutsceneActor actor) const {
  auto found = std::ranges::find(_npcActorSetup, actor, &NpcActorSetup::Actor);
  return found == _npcActorSetup.end() ? nullptr : &*found;
}

Ref<NpcEntity> CutscenesManager::SpawnNpcActor(CutsceneActor actor, Vec2 position) {
  const auto* config = Managers::GlobalUi->DialogSettings->GetNpcConfig(actor);
  if (!config) throw OperationInvalid(fmt::format("Nothing tells what {} looks like", NameOf(actor)));
  bool isCharacter = config->IsPlayableCharacter();
  auto looks = isCharacter ? _playableCharacterNpcEntityPrefab : config->ActorPrefabReference().Load();
  auto& npc = World::Current().Instantiate(*looks, position).Get<NpcEntity>();
  if (isCharacter)
    npc.InitializePlayableCharacterAsNpc(config->CharacterProgressionConfig()->NpcAnimator(), actor);
  AddActiveNpcActor({actor, &npc});
  if (auto* setup = GetActorCurrentSceneSetup(actor); setup && setup->ActorInScene())
    setup->ActorInScene()->SetActive(false);
  return &npc;
}

void CutscenesManager::CleanupActiveNpc(const ActiveNpcActor& actor) {
  auto npc = actor.NpcEntity;  // the record may be the very one that goes
  std::erase_if(_activeNpcActors, [&](const auto& active) { return active.NpcEntity == npc; });
  if (npc) Destroy(npc->Owner());
}

void HubCutscenesManager::CleanupActiveNpc(const ActiveNpcActor& actor) {
  if (auto* setup = GetActorCurrentSceneSetup(actor.Actor); setup && setup->ActorInScene())
    setup->ActorInScene()->SetActive(true);
  CutscenesManager::CleanupActiveNpc(actor);
}

void HubCutscenesManager::OnHandbookAndAchievementsMenuClosed() {
  auto waiting = Managers::Scenario->GetCurrentCutsceneToPlayOnHubMenuClosed();
  if (waiting && !IsCutsceneRunning()) PlayCutscene(waiting);
}

// Walks.

Routine CutscenesManager::StartMoveActorToWaypoints(CutsceneActor actor, std::vector<Vec2> waypoints,
                                                    float speed, float endStoppingDistance) {
  StopRoutine(_actorsCurrentMovement[actor]);
  auto movement = StartRoutine(MoveActorToWaypoints(actor, std::move(waypoints), speed, endStoppingDistance));
  _actorsCurrentMovement[actor] = movement;
  co_await Ended(movement);
}

void CutscenesManager::StopMovements() {
  for (auto& [actor, movement] : std::exchange(_actorsCurrentMovement, {})) StopRoutine(movement);
  auto player = CurrentPlayer();
  if (dynamic_cast<FighterNavMeshMovementHandler*>(player->Fighter()->Movement.Get()))
    player->ChangeMovementHandlerToRb();
}

Routine CutscenesManager::MoveActorToWaypoints(CutsceneActor actor, std::vector<Vec2> waypoints, float speed,
                                               float endStoppingDistance) {
  if (actor == CutsceneActor::ActivePet) {
    for (Vec2 waypoint : waypoints)
      if (auto pet = Managers::Player->ActivePet) co_await Ended(pet->MoveToPosition(waypoint, 0));
    co_return;
  }
  auto fighter = GetActorFighter(actor);
  if (!fighter) co_return;
  auto player = actor == CutsceneActor::Player ? CurrentPlayer() : nullptr;
  if (player) {
    player->ChangeMovementHandlerToNavmesh();
    fighter->Movement->TeleportToPosition(fighter->Owner().Position());
  }
  auto* walker = dynamic_cast<FighterNavMeshMovementHandler*>(fighter->Movement.Get());
  if (!walker) throw OperationInvalid(fmt::format("{} can't find a way by itself", fighter->Name()));
  co_await MoveFighterToWaypoints(walker, std::move(waypoints), speed, endStoppingDistance);
  if (fighter) fighter->Movement->StopMovement();
  if (player) player->ChangeMovementHandlerToRb();
}

namespace {

constexpr float ReachAtLeast = 0.25f, ReachBeyondStoppingDistance = 0.2f;
constexpr float TimeForLastSteps = 0.2f;  // seconds
constexpr double Patience = 2;            // seconds without coming nearer

// However a walk ends, its fighter goes on at its own pace.
class BorrowedPace {
 public:
  explicit BorrowedPace(const Ref<FighterNavMeshMovementHandler>& walker)
      : _walker(walker), _speed(walker->Get<NavAgent>().Speed) {}
  ~BorrowedPace() {
    if (!_walker) return;
    _walker->ResetPath();
    _walker->SetNavMeshParameters(_speed, 0);
  }
  BorrowedPace(const BorrowedPace&) = delete;
  BorrowedPace& operator=(const BorrowedPace&) = delete;

 private:
  Ref<FighterNavMeshMovementHandler> _walker;
  float _speed;
};

// Notices who gets no further, whatever way round it has to take.
class Progress {
 public:
  bool HasStopped(float wayLeft) {
    constexpr float Step = 0.05f;
    if (wayLeft < _leastWayLeft - Step) {
      _leastWayLeft = wayLeft;
      _since = GameClock.now;
    }
    return GameClock.now - _since >= Patience;
  }

 private:
  float _leastWayLeft = Surface::Anywhere;
  double _since = GameClock.now;
};

}  // namespace

Routine CutscenesManager::MoveFighterToWaypoints(Ref<FighterNavMeshMovementHandler> walker,
                                                 std::vector<Vec2> waypoints, float speed,
                                                 float endStoppingDistance) {
  BorrowedPace pace(walker);
  for (size_t i = 0; i < waypoints.size(); ++i) {
    Vec2 waypoint = waypoints[i];
    bool isLast = i + 1 == waypoints.size();
    float stoppingDistance = isLast ? endStoppingDistance : 0;
    walker->SetNavMeshParameters(speed, stoppingDistance, isLast);
    float reach = std::max(stoppingDistance + ReachBeyondStoppingDistance, ReachAtLeast);
    auto distance = [&] { return Distance(walker->Owner().Position(), waypoint); };

    for (Progress progress; walker && walker->IsNavMeshAgentActiveAndEnabled() && distance() > reach;) {
      walker->SetDestination(waypoint);
      walker->LookInVelocityDirection(false);
      if (progress.HasStopped(walker->Get<NavAgent>().WayLeft())) {
        Log::Warning(fmt::format("{} can't get to ({}, {}) and stays where it is", walker->Name(), waypoint.x,
                                 waypoint.y));
        co_return;
      }
      co_await NextFrame();
    }
    if (!walker) co_return;
    if (isLast && distance() >= endStoppingDistance) co_await Seconds(TimeForLastSteps);
  }
}

}  // namespace game
