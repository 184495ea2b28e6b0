#include "game/combat/status_picker.h"

#include "engine/template.h"
#include "game/combat/status_core.h"
#include "game/fighters/fighter_entity.h"

namespace game {

REGISTER_TYPE(StatusConfig);

Ref<StatusCore> StatusConfig::GetStatus(const Ref<FighterEntity>&) const {
  return _baseStatusReference.Load();
}

Ref<StatusCore> StatusPicker::GetStatus(const Ref<FighterEntity>& fighter) const {
  if (_useStatusConfig) return _statusConfig->GetStatus(fighter);
  return _statusCore ? _statusCore : _statusReference.Load();
}

}  // namespace game
