#pragma once

#include "engine/drawing/sprite.h"
#include "game/core/tables/data_table.h"

namespace game {

// What can be owned: its id in saves and tables, and what it looks like.
class AInventoryItemConfig : public engine::Asset, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(engine::Asset, _id, _icon, _pixelIcon)

  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  const engine::Ref<engine::Sprite>& Icon() const { return _icon; }
  // For the world; may be missing.
  const engine::Ref<engine::Sprite>& PixelIcon() const { return _pixelIcon; }

 private:
  std::string _id;
  engine::Ref<engine::Sprite> _icon, _pixelIcon;
};

class InventoryItemGearConfig : public AInventoryItemConfig {
 public:
  AUTHORED(AInventoryItemConfig)
};

class InventoryItemsDataTable : public DataTable<AInventoryItemConfig> {};
class GearsDataTable : public DataTable<InventoryItemGearConfig> {};

// Looked for among the inventory items, then among the gears; empty when neither has it.
engine::Ref<AInventoryItemConfig> FindItemConfig(const std::string& id);

}  // namespace game
