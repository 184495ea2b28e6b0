#include "game/progression/inventory_item_config.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InventoryItemsDataTable);
REGISTER_TYPE(GearsDataTable);

Ref<AInventoryItemConfig> FindItemConfig(const std::string& id) {
  Ref<AInventoryItemConfig> config;
  if (!Managers::DataTables) return config;
  if (auto items = Managers::DataTables->InventoryItems.Load()) config = items->GetDataById(id);
  if (auto gears = Managers::DataTables->Gears.Load(); gears && !config) config = gears->GetDataById(id);
  return config;
}

}  // namespace game
