#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/object.h"
#include "engine/routine.h"
#include "game/core/engine_types.h"
#include "game/core/terms/room_state.h"
#include "game/core/terms/room_type.h"
#include "game/core/terms/school.h"

namespace game {

class EnemyEntity;
class FloorGenerator;
class RunSetupController;
class SingleRoomConfig;

// How far a room has come. It never goes back.
enum class RoomStage {
  Ongoing,   // somebody is left, or still to come
  Won,       // but the hero has fallen, too: the room waits for him
  Cleared,   // in a former sitting: all its rewards come once more
  Rewarded,  // they are his to take
  Open,      // and so are the ways out
  Left
};

// What happens in a room, and when it is over. It lives as long as the room.
class ARoomController : public engine::Object {
 public:
  game::RoomType RoomType = game::RoomType::Starting;
  bool IsFight() const { return RoomType == RoomType::Fight || RoomType == RoomType::Boss; }

  RoomStage Stage() const { return _stage; }
  bool Reach(RoomStage stage);  // false when it has been there
  game::RoomState RoomState() const {
    return _stage < RoomStage::Cleared ? RoomState::Ongoing : RoomState::Cleared;
  }

  virtual bool PreventEnemiesAddedToCameraTargetingGroup() const { return true; }
  virtual void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                          SingleRoomConfig& roomConfig) = 0;
  virtual void SendAnalyticsRoomRecap() = 0;
  virtual Routine HandlePlayerEntered();
  // Places the rewards.
  virtual Routine HandleRoomClearedAnimation(bool playCelebrationAnimation,
                                             bool useDefaultRewardSpawnPositions);
  void OnAllRoomRewardsCollected();  // or there were none
  virtual void RegisterEnemy(EnemyEntity&) {}

 protected:
  Routine PlayEntranceCutscene();  // of the room, if it has one

 private:
  RoomStage _stage = RoomStage::Ongoing;
};

}  // namespace game
