#include "game/core/tables/data_table.h"

#include "engine/template.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/progression/item_kinds.h"
#include "tests/game/core/game_fixture.h"

using namespace engine;

namespace {

using namespace game;

class DataTableTest : public GameTest {
 protected:
  void Author(const std::string& entries) {
    assets.AddJson("potions.json", R"({
      "Ale": {"type": "InventoryItemResourceConfig", "_id": "a"},
      "Water": {"type": "InventoryItemResourceConfig", "_id": "b"},
      "Wine": {"type": "InventoryItemResourceConfig", "_id": "a"},
      "Nameless": {"type": "InventoryItemResourceConfig", "_id": " "},
      "Potions": {"type": "InventoryItemsDataTable", "_data": [)" +
                                       entries + R"(]},
      "Tables": {"components": [{"type": "DataTablesManager", "InventoryItems": "Potions"}]}})");
    world.Instantiate(*assets.Load<SceneObject>("Tables"));
  }
};

TEST_F(DataTableTest, FindsItsEntriesByIdAndByCondition) {
  Author(R"("Ale", null, "Water")");
  auto& items = Managers::DataTables->InventoryItems;
  EXPECT_EQ(items->GetDataById("b"), assets.Load<InventoryItemResourceConfig>("Water"));
  EXPECT_FALSE(items->GetDataById("c"));
  EXPECT_THROW(items->GetDataById(""), ArgumentInvalid);
  Ref<AInventoryItemConfig> ale = assets.Load<InventoryItemResourceConfig>("Ale");
  std::vector<Ref<AInventoryItemConfig>> found;
  for (auto& item : items->Where([](auto& item) { return item.Id() < "b"; })) found.push_back(item);
  EXPECT_EQ(found, std::vector{ale});
  EXPECT_FALSE(Managers::DataTables->Gears.HasKey());
}

TEST_F(DataTableTest, TheCleanUpLeavesEachEntryAnIdOfItsOwn) {
  Author(R"("Ale", null, "Wine", "Nameless", "Ale")");
  auto table = Managers::DataTables->InventoryItems.Load();
  EXPECT_THROW(table->GetDataById("a"), OperationInvalid);
  std::string mistakes;
  table->FindMistakes([&](const std::string& text) { mistakes += text + "; "; });
  EXPECT_EQ(mistakes, "'a' stands twice in Potions; Water is missing; ");
  table->RemoveDuplicatesAndFillIds();
  ASSERT_EQ(table->Data().size(), 3u);
  EXPECT_EQ(table->GetDataById("a"),
            assets.Load<InventoryItemResourceConfig>("Wine"));  // the last one keeps it
  EXPECT_EQ(table->GetDataAsDictionary().size(), 3u);
  for (int i : {0, 2}) EXPECT_EQ(table->Data()[i]->Id().size(), 36u);
}

}  // namespace
