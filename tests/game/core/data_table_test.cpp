#include "game/core/data_table.h"

#include "engine/template.h"
#include "game/core/data_tables_manager.h"
#include "tests/game/core/game_fixture.h"

using namespace engine;

namespace game {
class AffixConfigForTest : public Asset, public IUniquelyIdentifiedObject {
 public:
  AUTHORED(Asset, _id, Power)
  const std::string& Id() const override { return _id; }
  void SetId(std::string id) override { _id = std::move(id); }
  int Power = 0;

 private:
  std::string _id;
};
REGISTER_TYPE(AffixConfigForTest);

class AffixesDataTable : public DataTable<AffixConfigForTest> {};
REGISTER_TYPE(AffixesDataTable);
}  // namespace game

namespace {

using namespace game;

class DataTableTest : public GameTest {
 protected:
  void Author(const std::string& entries) {
    assets.AddJson("affixes.json", R"({
      "Sharp": {"type": "AffixConfigForTest", "_id": "a", "Power": 1},
      "Heavy": {"type": "AffixConfigForTest", "_id": "b", "Power": 2},
      "Sharper": {"type": "AffixConfigForTest", "_id": "a", "Power": 3},
      "Nameless": {"type": "AffixConfigForTest", "_id": " ", "Power": 4},
      "Affixes": {"type": "AffixesDataTable", "_data": [)" +
                                       entries + R"(]},
      "Tables": {"components": [{"type": "DataTablesManager", "Affixes": "Affixes"}]}})");
    world.Instantiate(*assets.Load<SceneObject>("Tables"));
  }
};

TEST_F(DataTableTest, FindsItsEntriesByIdAndByCondition) {
  Author(R"("Sharp", null, "Heavy")");
  auto& affixes = Managers::DataTables->Affixes;
  EXPECT_EQ(affixes->GetDataById("b")->Power, 2);
  EXPECT_FALSE(affixes->GetDataById("c"));
  EXPECT_THROW(affixes->GetDataById(""), ArgumentInvalid);
  std::vector<int> strong;
  for (auto& affix : affixes->Where([](auto& affix) { return affix.Power > 0; }))
    strong.push_back(affix->Power);
  EXPECT_EQ(strong, (std::vector<int>{1, 2}));
  EXPECT_FALSE(Managers::DataTables->Gears.HasKey());
}

TEST_F(DataTableTest, TheCleanUpLeavesEachEntryAnIdOfItsOwn) {
  Author(R"("Sharp", null, "Sharper", "Nameless", "Sharp")");
  auto table = Managers::DataTables->Affixes.Load();
  EXPECT_THROW(table->GetDataById("a"), OperationInvalid);
  table->RemoveDuplicatesAndFillIds();
  ASSERT_EQ(table->Data().size(), 3u);
  EXPECT_EQ(table->GetDataById("a")->Power, 3);  // the last one keeps it
  EXPECT_EQ(table->GetDataAsDictionary().size(), 3u);
  for (int i : {0, 2}) EXPECT_EQ(table->Data()[i]->Id().size(), 36u);
}

}  // namespace
