#pragma once

#include "game/floors/room_controller.h"

// Rooms without a fight: they are cleared as soon as they are built.

namespace game {

// Coins lie about.
class MoneyRoomController : public ARoomController {
 public:
  void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                  SingleRoomConfig& roomConfig) override;
  void SendAnalyticsRoomRecap() override {}
};

// What breaks has marrow in it.
class DestructibleCurrencyRoomController : public ARoomController {
 public:
  void Initialize(FloorGenerator& floorGenerator, RunSetupController& runSetup,
                  SingleRoomConfig& roomConfig) override;
  void SendAnalyticsRoomRecap() override;

 private:
  int _currenciesAmount = 0;
};

// Whatever is there is there already.
class InstantlyClearedRoomController : public ARoomController {
 public:
  void Initialize(FloorGenerator&, RunSetupController&, SingleRoomConfig&) override {}
  void SendAnalyticsRoomRecap() override {}
};

}  // namespace game
