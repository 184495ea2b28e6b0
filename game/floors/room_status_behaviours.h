#pragma once

#include "game/combat/statuses/status_behaviour.h"
#include "game/run/run_biome_config.h"

// Status behaviours that react to the way through the rooms.

namespace game {

class ApplyRoomStartedStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _applyOnlyOnFightRooms, _filterOnBiome, _validBiomes)

 protected:
  Routine ExecuteBehaviour() override;

 private:
  bool _applyOnlyOnFightRooms = false;
  bool _filterOnBiome = false;
  std::vector<Ref<RunBiomeConfig>> _validBiomes;

  void ApplyEffectsOnRoomStarted();
};

class ApplyRoomEndedStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _applyOnlyOnFightRooms)

 protected:
  Routine ExecuteBehaviour() override;

 private:
  bool _applyOnlyOnFightRooms = false;

  void ApplyEffectsOnRoomEnded();
};

}  // namespace game
