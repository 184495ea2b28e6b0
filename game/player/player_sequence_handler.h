#pragma once

#include <array>

#include "game/combat/status_picker.h"
#include "game/core/engine_types.h"

namespace game {

class PassiveConfig;
class PlayerEntity;

// What the player fights with.
class PlayerSequenceHandler {
 public:
  explicit PlayerSequenceHandler(PlayerEntity& player) : _player(&player) {}

  const std::array<Ref<PassiveConfig>, 3>& PassiveSlots() const { return _passiveSlots; }
  bool HasPassive(const PassiveConfig& passive) const;
  void ApplyPassive(int index, Ref<PassiveConfig> passive);
  void ApplyPassiveInFirstFreeSlot(Ref<PassiveConfig> passive);  // if there is one
  void RemovePassive(int index);
  void RemovePassives();

 private:
  Ref<PlayerEntity> _player;
  std::array<Ref<PassiveConfig>, 3> _passiveSlots;
  // By then the same passive could pick another one.
  std::array<Ref<StatusCore>, 3> _appliedStatuses;
};

}  // namespace game
