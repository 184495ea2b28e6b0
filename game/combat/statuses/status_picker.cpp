#include "game/combat/statuses/status_picker.h"

#include "engine/template.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StatusConfig);

template <class Condition>
Ref<StatusCore> StatusConfig::Modified(const Condition& hasPassive) const {
  for (const auto& modifier : _modifiers)
    if (hasPassive(*modifier._passiveCondition)) return modifier._modifiedStatusReference.Load();
  return _baseStatusReference.Load();
}

Ref<StatusCore> StatusConfig::GetStatus(const Ref<FighterEntity>& fighter) const {
  return Modified(
      [&](const PassiveConfig& passive) { return fighter && PlayerFighter::HasPassive(*fighter, passive); });
}

Ref<StatusCore> StatusConfig::GetStatusForPassive(const Ref<const PassiveConfig>& passive) const {
  return Modified([&](const PassiveConfig& condition) { return passive && *passive == condition; });
}

void StatusConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (_id.empty()) tell("a status config needs an _id");
  if (!_baseStatusReference.HasKey()) tell("_baseStatusReference names no status");
  for (const auto& modifier : _modifiers) {
    if (!modifier._passiveCondition) tell("a modifier without a _passiveCondition");
    if (!modifier._modifiedStatusReference.HasKey()) tell("a modifier without a _modifiedStatusReference");
  }
}

void StatusPicker::CheckThatItPicks(const char* field, const FunctionRef<const std::string&>& tell) const {
  bool picks = _useStatusConfig ? static_cast<bool>(_statusConfig) : _statusCore || _statusReference.HasKey();
  if (!picks) tell(std::string(field) + " names no status");
}

Ref<StatusCore> StatusPicker::GetStatus(const Ref<FighterEntity>& fighter) const {
  if (_useStatusConfig) return _statusConfig->GetStatus(fighter);
  return _statusCore ? _statusCore : _statusReference.Load();
}

Ref<StatusCore> StatusPicker::GetStatusForPassive(const Ref<const PassiveConfig>& passive) const {
  return _useStatusConfig ? _statusConfig->GetStatusForPassive(passive) : GetStatus({});
}

}  // namespace game
