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

// What happens in a room, and when it is over. It lives as long as the room.
class ARoomController : public engine::Object {
 public:
  game::RoomType RoomType = game::RoomType::Starting;
  game::RoomState RoomState = game::RoomState::Ongoing;

  virtual bool PreventEnemiesAddedToCameraTargetingGroup() const { return true; }
  virtual void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                          SingleRoomConfig& roomConfig) = 0;
  virtual void SendAnalyticsRoomRecap() = 0;
  virtual Routine HandlePlayerEntered();
  // Places the rewards.
  virtual Routine HandleRoomClearedAnimation(bool playCelebrationAnimation,
                                             bool useDefaultRewardSpawnPositions);
  virtual void OnAllRoomRewardsCollected();  // or there were none
  virtual void RegisterEnemy(EnemyEntity&) {}

 protected:
  Routine PlayEntranceCutscene();  // of the room, if it has one
};

}  // namespace game
