#pragma once

#include <string>
#include <vector>

#include "game/core/tables/data_tables_manager.h"
#include "game/core/time/timed_events_manager.h"
#include "game/live/game_metrics.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "tests/game/core/game_fixture.h"

namespace game {

// An empty inventory, and items of the test's own. What is told of it is noted.
class ProgressionTest : public GameTest {
 protected:
  ProgressionTest() {
    metrics.RegisterMetricEventHandler(
        {&_listener, [this](GameMetricType type, auto& progress, auto*) { Note(type, progress); }});
    RunFor(0.1);
  }

  // Their ids are their keys. The fields stand behind the type.
  void Author(const std::vector<std::pair<std::string, std::string>>& items) {
    std::string authored, keys;
    for (const auto& [key, fields] : items) {
      authored += "\"" + key + "\": {\"_id\": \"" + key + "\", \"type\": \"InventoryItem" + fields + "},";
      keys += (keys.empty() ? "\"" : ", \"") + key + "\"";
    }
    assets.AddJson(
        "items.json",
        "{" + authored + R"("TestItems": {"type": "InventoryItemsDataTable", "_data": [)" + keys + "]}}");
    tables.InventoryItems = engine::AssetRef<InventoryItemsDataTable>("TestItems");
    progression.Inventory = engine::MakeShared<InventoryController>();
  }
  InventoryController& Inventory() const { return *progression.Inventory; }
  std::string Heard() { return std::exchange(_heard, ""); }
  void PassMinutes(double minutes) {  // also in the game
    now = now + engine::Duration::OfMinutes(minutes);
    RunFor(0.1);
  }

  DataTablesManager& tables = Add<DataTablesManager>();
  TimedEventsManager& events = Add<TimedEventsManager>();
  GameMetricsManager& metrics = Add<GameMetricsManager>();
  ProgressionManager& progression = Add<ProgressionManager>();

 private:
  engine::SceneObject _listener;
  std::string _heard;

  void Note(GameMetricType type, const AGameMetricSpecifications& progress) {
    _heard += std::to_string(static_cast<int>(type)) + ":" + std::to_string(progress.ProgressValue) + " ";
  }
};

}  // namespace game
