// Building all that a rich player has takes less than 5 ms, gathering and enciphering it for a save less than
// 2 ms, telling 200 missions of something that none of them counts less than 10 us, finding and sorting what
// a grid shows of 500 pieces of gear less than 1 ms, and a change of one item, with all red dots, less than
// 0.2 ms.
#include <benchmark/benchmark.h>
#include <fmt/format.h>
#include <unistd.h>

#include "engine/guid.h"
#include "game/app/game_app.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/red_notifications_manager.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/save_file.h"
#include "game/ui/items/gear_list.h"

namespace game {
namespace {

// The game itself, with more kinds of items than it has.
class RichGame {
 public:
  ~RichGame() { std::filesystem::remove_all(Folder()); }

  SerializableFullSaveState Save() const {
    SerializableFullSaveState save;
    auto& items = save.Inventory.emplace().StackableItems;
    for (int i = 0; i < Items; ++i)
      items.push_back({TechnicalInventoryItemType::Resource,
                       SerializableInventoryItemState{"Item" + std::to_string(i), i}});

    auto& gears = save.Gear.emplace().Gears;
    const auto& models = Managers::DataTables->Gears->Data();
    for (int i = 0; i < Pieces; ++i) {
      auto& piece = gears.emplace_back();
      piece.ConfigId = models[i % models.size()]->Id();
      piece.InstanceId = engine::NewGuid();
      piece.GearRarityId = i % 2 ? "Epic" : "Legendary";
      piece.SecondaryAttributes = {0, 4, 11};
    }
    const auto& progression = *Managers::Progression;
    auto& stairs = save.SkillTree.emplace().PurchasedUpgrades;
    for (const auto* step : progression.SkillTreeProgression->Config->AllSteps())
      for (const auto* upgrade : step->GetAllUpgrades()) stairs.push_back(upgrade->Id);
    auto& board = save.Affixes.emplace().TechTree.PurchasedUpgrades;
    for (const auto* upgrade : progression.AffixesProgression->AllUpgrades()) board.push_back(upgrade->Id);
    return save;
  }

 private:
  static constexpr int Items = 2000, Pieces = 500;
  static std::filesystem::path Folder() {
    return std::filesystem::temp_directory_path() / ("marrowgate-rich-" + std::to_string(getpid()));
  }
  GameApp _app{{.ContentFolder = engine::App::FindContent(),
                .DataFolder = Folder(),
                .FirstScene = "Hub",  // which isn't loaded yet when the progress is built
                .HasWindow = false}};

 public:
  RichGame() {
    _app.Frame(0);
    std::string authored, keys;
    for (const auto& item : Managers::DataTables->InventoryItems->Data())
      keys += fmt::format("\"{}\", ", item->AssetName());
    for (int i = 0; i < Items; ++i) {
      authored +=
          fmt::format(R"("Item{0}": {{"type": "InventoryItemResourceConfig", "_id": "Item{0}"}}, )", i);
      keys += fmt::format("{}\"Item{}\"", i ? ", " : "", i);
    }
    engine::Assets::Current().AddJson(
        "items",
        "{" + authored + R"("RichItems": {"type": "InventoryItemsDataTable", "_data": [)" + keys + "]}}");
    Managers::DataTables->InventoryItems = engine::AssetRef<InventoryItemsDataTable>("RichItems");
  }
};

void BuildProgression(benchmark::State& state) {
  RichGame game;
  auto save = game.Save();
  for (auto _ : state) {
    Managers::Progression->Initialize(save);
    state.PauseTiming();
    engine::Object::FreeBuried();
    state.ResumeTiming();
  }
}
BENCHMARK(BuildProgression)->Unit(benchmark::kMillisecond);

// All of a save but the disk, which a thread waits for.
void GatherAndEncipherProgression(benchmark::State& state) {
  RichGame game;
  auto save = game.Save();
  Managers::Progression->Initialize(save);
  const SaveKey key("0123456789abcdef0123456789abcdef");
  for (auto _ : state) {
    Managers::Progression->StoreIn(save);
    benchmark::DoNotOptimize(EncodeFullSave(save, key));
  }
}
BENCHMARK(GatherAndEncipherProgression)->Unit(benchmark::kMillisecond);

// As it is sorted for merging, which asks the most.
void SortGear(benchmark::State& state) {
  RichGame game;
  Managers::Progression->Initialize(game.Save());
  std::vector<GearPtr> gears;
  for (const auto& [id, gear] : Managers::Progression->Gear->Gears) gears.push_back(gear);
  auto priorities = BaseSortingPriority();
  priorities.push_back({GearSortingCriteria::HasEnoughGearToFuse, GearSortingOrder::Descending, 0, {}});
  std::vector<GearFilter> filters{
      {GearFilterCriteria::IsEquippedByAnyCharacter, GearFilterBehaviour::Hide, {}}};
  for (auto _ : state) benchmark::DoNotOptimize(GetSortedGear(GetFilteredGear(gears, filters), priorities));
}
BENCHMARK(SortGear)->Unit(benchmark::kMicrosecond);

// The end of a run does it some forty times.
void ChangeItem(benchmark::State& state) {
  RichGame game;
  Managers::Progression->Initialize(game.Save());
  Managers::RedNotifications->Initialize();
  for (auto _ : state) Managers::Progression->Inventory->UpdateItemAmount("Item1", 1, false);
}
BENCHMARK(ChangeItem)->Unit(benchmark::kMicrosecond);

// All of them wait for such an event, but in another run.
void TellProgress(benchmark::State& state) {
  RichGame game;
  for (auto* opened : {"BeatIntroduction", "BeatChapter2"})  // ladders and boards
    Managers::Progression->Inventory->UpdateItemAmount(opened, 1, false);
  std::string keys;
  for (int i = 0; i < 200; ++i) keys += i ? R"(, "Patience")" : R"("Patience")";
  engine::Assets::Current().AddJson(
      "patience", R"({"Patience": {"type": "MissionConfig", "_id": "Patience", "metricType": "Revive"},
        "Patient": {"type": "AchievementsConfig", "missionsByType": [{"achievementType": "Revive", "missions": [)" +
                      keys + "]}]}}");
  auto patient = engine::MakeShared<AchievementsController>(
      nullptr, engine::Assets::Current().Load<AchievementsConfig>("Patient"));
  for (auto _ : state)
    Managers::GameMetrics->HandleEvent(GameMetricType::Revive, ReviveGameMetricSpecifications());
}
BENCHMARK(TellProgress)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace game
