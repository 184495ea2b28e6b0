#include "game/player/player_sequence_handler.h"

#include <algorithm>

#include "game/combat/status_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/passive_config.h"
#include "game/player/player_entity.h"

namespace game {

bool PlayerSequenceHandler::HasPassive(const PassiveConfig& passive) const {
  return std::ranges::any_of(_passiveSlots, [&](const auto& held) { return held && *held == passive; });
}

void PlayerSequenceHandler::ApplyPassive(int index, Ref<PassiveConfig> passive) {
  RemovePassive(index);
  _passiveSlots[index] = passive;
  if (!passive->ApplyStatusOnFighter()) return;
  const auto& fighter = _player->Fighter();
  _appliedStatuses[index] = passive->Status().GetStatus(fighter);
  fighter->Statuses->ApplyStatus({.Caster = fighter, .Status = _appliedStatuses[index]});
}

void PlayerSequenceHandler::ApplyPassiveInFirstFreeSlot(Ref<PassiveConfig> passive) {
  for (int i = 0; i < std::ssize(_passiveSlots); ++i)
    if (!_passiveSlots[i]) return ApplyPassive(i, passive);
}

void PlayerSequenceHandler::RemovePassive(int index) {
  _passiveSlots[index] = nullptr;
  if (auto status = std::exchange(_appliedStatuses[index], nullptr))
    _player->Fighter()->Statuses->RemoveStatus(*status);
}

void PlayerSequenceHandler::RemovePassives() {
  for (int i = 0; i < std::ssize(_passiveSlots); ++i) RemovePassive(i);
}

}  // namespace game
