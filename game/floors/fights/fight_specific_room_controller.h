#pragma once

#include "game/floors/fights/fight_room_controller.h"

namespace game {

// A fight that leaves nothing to chance: who comes, and where, is authored.
class FightSpecificRoomController : public AFightRoomController {
 public:
  void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                  SingleRoomConfig& roomConfig) override;
};

}  // namespace game
