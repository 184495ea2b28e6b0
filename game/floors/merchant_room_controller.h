#pragma once

#include "game/floors/room_controller.h"

namespace game {

class MerchantEntity;

// Decides what is for sale here, and for how much. It is cleared as soon as it is built.
class MerchantRoomController : public ARoomController {
 public:
  void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                  SingleRoomConfig& roomConfig) override;
  void SendAnalyticsRoomRecap() override;

 private:
  Ref<MerchantEntity> _merchant;
};

}  // namespace game
