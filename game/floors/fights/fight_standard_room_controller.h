#pragma once

#include "game/floors/fights/fight_room_controller.h"

namespace game {

// A fight of whoever lives there, as many as the sub-area has weight for.
class FightStandardRoomController : public AFightRoomController {
 public:
  void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                  SingleRoomConfig& roomConfig) override;

 private:
  void AssignLootToEnemies(const RunSetupController& runSetup);
};

}  // namespace game
