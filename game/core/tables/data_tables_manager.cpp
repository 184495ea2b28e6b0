#include "game/core/tables/data_tables_manager.h"

#include "engine/template.h"
#include "game/core/managers.h"

namespace game {

REGISTER_TYPE(DataTablesManager);

void DataTablesManager::OnCreated() { Managers::DataTables = this; }

}  // namespace game
