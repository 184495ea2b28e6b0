#include "game/progression/gear_configs.h"

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"

namespace game {

REGISTER_TYPE(GearAttributesPoolConfig);
REGISTER_TYPE(GearSlotConfig);
REGISTER_TYPE(GearRarityConfig);
REGISTER_TYPE(GearRarityLootPool);
REGISTER_TYPE(GearSecondaryAttributesConfig);
REGISTER_TYPE(GearSetConfig);
REGISTER_TYPE(InventoryItemGearConfig);
REGISTER_TYPE(GearsDataTable);
REGISTER_TYPE(GearSlotsDataTable);
REGISTER_TYPE(GearSetsDataTable);
REGISTER_TYPE(GearRaritiesDataTable);

void GearSetConfig::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  StatusCore::CheckThatItLasts(SetEffect, tell);
}

}  // namespace game
