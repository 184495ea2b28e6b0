#include "game/combat/statuses/status_picker.h"

#include "engine/template.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"

namespace game {

REGISTER_TYPE(StatusConfig);

template <class Condition>
Ref<StatusCore> StatusConfig::Modified(const Condition& hasPassive) const {
  for (const auto& modifier : _modifiers)
    if (hasPassive(*modifier._passiveCondition)) return modifier._modifiedStatusReference.Load();
  return _baseStatusReference.Load();
}

Ref<StatusCore> StatusConfig::GetStatus(const Ref<FighterEntity>& fighter) const {
  auto* player = fighter ? fighter->Find<PlayerEntity>() : nullptr;
  return Modified([&](const PassiveConfig& passive) {
    return player && player->Sequence && player->Sequence->HasPassive(passive);
  });
}

Ref<StatusCore> StatusConfig::GetStatusForPassive(const Ref<const PassiveConfig>& passive) const {
  return Modified([&](const PassiveConfig& condition) { return passive && *passive == condition; });
}

Ref<StatusCore> StatusPicker::GetStatus(const Ref<FighterEntity>& fighter) const {
  if (_useStatusConfig) return _statusConfig->GetStatus(fighter);
  return _statusCore ? _statusCore : _statusReference.Load();
}

Ref<StatusCore> StatusPicker::GetStatusForPassive(const Ref<const PassiveConfig>& passive) const {
  return _useStatusConfig ? _statusConfig->GetStatusForPassive(passive) : GetStatus({});
}

}  // namespace game
