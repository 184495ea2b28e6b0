#include "game/progression/inventory_item_config.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/progression/gear_configs.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InventoryItemsDataTable);

void ReadAuthored(AuthoredValue value, Ref<IRewardItem>& field, TemplateLoader& loader) {
  if (value.IsNull()) return;
  loader.Later([&field, key = value.Text()] {
    field = TemplateLoader::Resolve(key, nullptr, true).As<IRewardItem>();
    auto* item = dynamic_cast<AInventoryItemConfig*>(field.Get());
    if (item && !item->CanBeGranted()) throw ContentError(key + " can't be granted");
  });
}

void InventoryItemsDataTable::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  DataTable::FindMistakes(tell);
  for (const auto& item : AllAuthored<AInventoryItemConfig>())
    if (item->TechnicalItemType() != TechnicalInventoryItemType::Gear && !Contains(Data(), item))
      tell(item->AssetName() + " is missing");
}

std::string AInventoryItemConfig::Filled(std::string text) const {
  if (!_descriptionTokenSource) return text;
  return DescriptionUtils::InsertTokens(std::move(text),
                                        {SimpleDescriptionToken("petName", _descriptionTokenSource->Name())});
}

Ref<AInventoryItemConfig> FindItemConfig(const std::string& id) {
  Ref<AInventoryItemConfig> config;
  if (!Managers::DataTables) return config;
  if (auto items = Managers::DataTables->InventoryItems.Load()) config = items->GetDataById(id);
  if (auto gears = Managers::DataTables->Gears.Load(); gears && !config) config = gears->GetDataById(id);
  return config;
}

}  // namespace game
