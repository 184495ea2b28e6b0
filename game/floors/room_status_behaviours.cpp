#include "game/floors/room_status_behaviours.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"

namespace game {

REGISTER_TYPE(ApplyRoomStartedStatusBehaviour);
REGISTER_TYPE(ApplyRoomEndedStatusBehaviour);

namespace {
bool IsInFightRoom() { return Managers::Run && Managers::Run->IsInFightRoom(); }
}  // namespace

Routine ApplyRoomStartedStatusBehaviour::ExecuteBehaviour() {
  if (Managers::Player)
    Managers::Player->OnPlayerEnteredRoom +=
        Reaction(&ApplyRoomStartedStatusBehaviour::ApplyEffectsOnRoomStarted);
  co_return;
}

void ApplyRoomStartedStatusBehaviour::ApplyEffectsOnRoomStarted() {
  if (_applyOnlyOnFightRooms && !IsInFightRoom()) return;
  if (_filterOnBiome && (!Managers::Run || std::ranges::find(_validBiomes, Managers::Run->CurrentBiome()) ==
                                               _validBiomes.end()))
    return;
  ApplyEffectsToRegisteredTarget();
}

Routine ApplyRoomEndedStatusBehaviour::ExecuteBehaviour() {
  if (Managers::Player)
    Managers::Player->OnPlayerExitedRoom += Reaction(&ApplyRoomEndedStatusBehaviour::ApplyEffectsOnRoomEnded);
  co_return;
}

void ApplyRoomEndedStatusBehaviour::ApplyEffectsOnRoomEnded() {
  if (!_applyOnlyOnFightRooms || IsInFightRoom()) ApplyEffectsToRegisteredTarget();
}

}  // namespace game
