#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
#include "game/floors/interactables/room_reward.h"
#include "game/story/cutscenes/cutscene_action.h"
#include "game/story/cutscenes/cutscenes_manager.h"

// Steps in which actors walk somewhere.

namespace game {

using namespace engine;

// Others can go on meanwhile.
class WalkCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _wait, _actor, _moveSpeed)

  Routine ExecuteAction() override {
    auto walk = Managers::Cutscenes->StartRoutine(Walk());
    if (_wait) co_await Ended(walk);
  }

 protected:
  bool _wait = true;
  CutsceneActor _actor = CutsceneActor::Player;
  float _moveSpeed = 3;

  virtual Routine Walk() = 0;
  Routine WalkTo(std::vector<Vec2> places, float stoppingDistance) {
    return Managers::Cutscenes->StartMoveActorToWaypoints(_actor, std::move(places), _moveSpeed,
                                                          stoppingDistance);
  }
};

class MoveToHubWaypoint : public WalkCutsceneActionConfig {
 public:
  AUTHORED(WalkCutsceneActionConfig, _waypoints, _stoppingDistance)

 protected:
  Routine Walk() override { return WalkTo(Places(), _stoppingDistance); }

 private:
  std::vector<CutscenesWaypoint> _waypoints;
  float _stoppingDistance = 0;

  // As far as the way is known here.
  std::vector<Vec2> Places() const {
    std::vector<Vec2> places;
    for (auto waypoint : _waypoints) {
      auto place = Managers::Cutscenes->GetWaypoint(waypoint);
      if (!place) {
        Log::Warning(
            fmt::format("{} goes no further: there is no {} here", NameOf(_actor), NameOf(waypoint)));
        break;
      }
      places.push_back(*place);
    }
    return places;
  }
};
CUTSCENE_ACTION(MoveToWaypoint, MoveToHubWaypoint);

class MoveAndLookTowardCutsceneActionConfig : public MoveToHubWaypoint {
 public:
  AUTHORED(MoveToHubWaypoint, _delayBeforeLooking, _lookDirection)

 protected:
  Routine Walk() override {
    co_await MoveToHubWaypoint::Walk();
    co_await Seconds(_delayBeforeLooking);
    if (auto fighter = Managers::Cutscenes->GetActorFighter(_actor))
      fighter->Animations->TurnToDirection(_lookDirection, false);
  }

 private:
  float _delayBeforeLooking = 0.25f;  // seconds
  FighterDirectionType _lookDirection{};
};
CUTSCENE_ACTION(MoveAndLookToward, MoveAndLookTowardCutsceneActionConfig);

// To where the other one stands now.
class MoveToActorCutsceneActionConfig : public WalkCutsceneActionConfig {
 public:
  AUTHORED(WalkCutsceneActionConfig, _target, _stoppingDistance)

 protected:
  Routine Walk() override {
    return WalkTo({Managers::Cutscenes->FighterHere(_target).Owner().Position()}, _stoppingDistance);
  }

 private:
  CutsceneActor _target = CutsceneActor::Player;
  float _stoppingDistance = 1;
};
CUTSCENE_ACTION(MoveToActor, MoveToActorCutsceneActionConfig);

class MoveToRunRoomRewardCutsceneActionConfig : public WalkCutsceneActionConfig {
 public:
  AUTHORED(WalkCutsceneActionConfig)

 protected:
  Routine Walk() override {
    constexpr float StoppingDistance = 1.5f;
    const auto& rewards = Managers::Floor->FloorGenerator->RoomRewardControllers;
    if (rewards.empty()) throw OperationInvalid("The room has no reward to walk to");
    return WalkTo({rewards.front()->Interactable->Owner().Position()}, StoppingDistance);
  }
};
CUTSCENE_ACTION(MoveToRunRoomReward, MoveToRunRoomRewardCutsceneActionConfig);

}  // namespace game
