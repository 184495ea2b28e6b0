#include "game/floors/room_status_behaviours.h"

#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/floors/floor_manager.h"
#include "game/floors/room_controller.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"

namespace game {

REGISTER_TYPE(ApplyRoomStartedStatusBehaviour);
REGISTER_TYPE(ApplyRoomEndedStatusBehaviour);

namespace {
bool IsInFightRoom() {
  auto room = CurrentRoomController();
  return room && room->IsFight();
}
}  // namespace

Routine ApplyRoomStartedStatusBehaviour::ExecuteBehaviour() {
  Managers::Player->OnPlayerEnteredRoom +=
      Reaction(&ApplyRoomStartedStatusBehaviour::ApplyEffectsOnRoomStarted);
  co_return;
}

void ApplyRoomStartedStatusBehaviour::ApplyEffectsOnRoomStarted() {
  if (_applyOnlyOnFightRooms && !IsInFightRoom()) return;
  const auto* run = Managers::Run->CurrentRun();
  if (_filterOnBiome && !(run && Contains(_validBiomes, run->CurrentBiomeConfig()))) return;
  ApplyEffectsToRegisteredTarget();
}

Routine ApplyRoomEndedStatusBehaviour::ExecuteBehaviour() {
  Managers::Player->OnPlayerExitedRoom += Reaction(&ApplyRoomEndedStatusBehaviour::ApplyEffectsOnRoomEnded);
  co_return;
}

void ApplyRoomEndedStatusBehaviour::ApplyEffectsOnRoomEnded() {
  if (!_applyOnlyOnFightRooms || IsInFightRoom()) ApplyEffectsToRegisteredTarget();
}

}  // namespace game
