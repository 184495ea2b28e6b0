// What the player is given, and what comes home from a run.
#include "engine/template.h"
#include "game/player/player_manager.h"
#include "game/progression/item_generators.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "tests/game/progression/progression_fixture.h"

namespace game {
namespace {

using namespace engine;

class Showcase : public GlobalUiManager {
 public:
  AUTHORED(Component)
  std::string Shown;
  void OnCreated() override { Managers::GlobalUi = this; }
  Ref<LuiPopup> OpenObtainedItemsPopup(const ObtainedItems& items, Action, bool,
                                       const std::string&) override {
    for (const auto& [item, amount] : items) Shown += item->AnalyticsName() + std::to_string(amount) + " ";
    return {};
  }
};
REGISTER_TYPE(Showcase);

class RewardsTest : public ProgressionTest {
 protected:
  void SetUp() override {
    Author({{"Soap", R"(ResourceConfig", "_analyticsName": "soap")"},
            {"Chalk", R"(ResourceConfig", "_analyticsName": "chalk")"},
            {"Won", R"(TrackerConfig", "_analyticsName": "won")"},
            {"Coins", R"(ResourceConfig")"},
            {"Box", R"(RandomItemGeneratorConfig", "_generableItems": ["Chalk"])"},
            {"Pot", R"(IdleRewardsGeneratorConfig", "_itemToGenerate": "Soap", "_hoursOfGeneration": 8)"}});
  }
  ProgressionManager::Reward Of(const char* key, int amount) {
    return {key ? assets.Load<AInventoryItemConfig>(key) : nullptr, amount};
  }
  Showcase& ui = Add<Showcase>();
};

TEST_F(RewardsTest, AreMergedAndShownAndNoneIsLostForAnother) {
  progression.ClaimRewards(
      {Of("Soap", 2), Of("Won", 1), Of(nullptr, 1), Of("Pot", 1), Of("Soap", 3), Of("Box", 2)}, false);
  EXPECT_EQ(ui.Shown, "soap5 won1 chalk2 ");
  EXPECT_EQ(Heard(), "22:5 22:1 22:2 ");
  EXPECT_EQ(Logged("A reward is missing"), 1);
  EXPECT_EQ(Logged("granting Pot"), 1) << "nobody idles yet";

  ui.Shown = "";
  progression.ClaimRewards({Of("Soap", 1)}, false, "", false);
  progression.ClaimRewards(std::vector<ProgressionManager::Reward>(), false);
  EXPECT_EQ(ui.Shown, "");
}

TEST_F(RewardsTest, WhatARunBroughtComesHomeButForWhatIsWorthNothingThere) {
  assets.AddJson(
      "progression",
      R"({"TestProgression": {"components": [{"type": "ProgressionManager", "_discardedLootsFromRun": ["Coins"]}]}})");
  auto& home = *world.Instantiate(*assets.Load<SceneObject>("TestProgression")).Find<ProgressionManager>();
  home.Inventory = MakeShared<InventoryController>();
  auto& run = Add<PlayerManager>().InRunInventory =
      MakeShared<InventoryController>(nullptr, InventoryType::InRun);
  run->UpdateItemAmount("Coins", 50, false);
  run->UpdateItemAmount("Soap", 2, false);
  run->UpdateItemAmount("Won", 0, false);
  Heard();
  home.ProcessRunRewards();
  EXPECT_EQ(Heard(), "22:2 22:0 ");
  EXPECT_EQ(home.Inventory->AmountOf("Soap"), 2);
  EXPECT_TRUE(home.Inventory->HasTracker("Won"));
  EXPECT_FALSE(home.Inventory->Find("Coins"));
}

TEST_F(RewardsTest, AGeneratorGivesEachOfItsItemsEquallyOften) {
  assets.AddJson("even",
                 R"({"Even": {"type": "InventoryItemRandomItemGeneratorConfig", "_amountOfItemsGenerated": 10,
    "_forceEvenDistribution": true, "_generableItems": ["Soap", "Chalk"]}, "Empty": {"type": "InventoryItemRandomItemGeneratorConfig"}})");
  auto generated = assets.Load<InventoryItemRandomItemGeneratorConfig>("Even")->GetGeneratedItems(4);
  EXPECT_EQ(generated.At("Soap"), 20);
  EXPECT_EQ(generated.At("Chalk"), 20);
  EXPECT_TRUE(assets.Load<InventoryItemRandomItemGeneratorConfig>("Empty")->GetGeneratedItems(4).empty());
}

}  // namespace
}  // namespace game
