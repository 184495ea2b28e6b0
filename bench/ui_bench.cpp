// What screens cost in a frame, beside what is drawn.
#include <benchmark/benchmark.h>

#include "engine/assets.h"
#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/ui.h"
#include "engine/ui/ui_canvas.h"

using namespace engine;

namespace {

struct Game {
  Assets assets{"content"};
  World world;
  Input input;
  Ui ui;
  SceneObject& canvas = world.Add("canvas");

  Game() {
    canvas.Add<LayoutRect>();
    canvas.Add<UiCanvas>();
    world.Add("dispatcher").Add<Dispatcher>();
  }
};

// 300 elements: panels with rows of buttons and texts.
void FullScreen(benchmark::State& state) {
  Game game;
  game.assets.AddJson("bench.json", R"({"BenchRow": {
    "components": [{"type": "LayoutRect", "Fits": "Height"}, {"type": "RowLayout", "Spacing": 12}],
    "children": [{"template": "TextButton"}, {"template": "TextButton"}, {"template": "IconButton"},
                 {"template": "TextLine", "with": [{"at": "label", "type": "Label", "Text": "Some words that take several lines"}]},
                 {"components": [{"type": "LayoutRect", "Grow": 1}]}]}})");
  auto& column = game.canvas.AddChild("column");
  column.Add<LayoutRect>().Anchor = {{0, 0}, {1, 1}};
  column.Add<ColumnLayout>().Stretches = true;
  for (int i = 0; i < 30; ++i) Instantiate(*game.assets.Load<SceneObject>("BenchRow"), &column);
  game.world.Frame(1 / 60.0);
  for (auto _ : state) game.world.Frame(1 / 60.0);
  state.counters["elements"] = static_cast<double>(game.ui.Look().size());
}
BENCHMARK(FullScreen)->Unit(benchmark::kMicrosecond);

class BenchCells : public Component, public CellSource, public CellDataSource {
 public:
  AUTHORED(Component)
  SceneObject& GetObject(int) override {
    if (_pool.empty()) return Instantiate(*Assets::Current().Load<SceneObject>("TextButton"));
    auto* cell = _pool.back();
    _pool.pop_back();
    cell->SetActive(true);
    return *cell;
  }
  void ReturnObject(SceneObject& cell) override {
    cell.SetActive(false);
    _pool.push_back(&cell);
  }
  void ProvideData(SceneObject& cell, int index) override {
    cell.FindInChildren<Label>()->Text = "Item " + std::to_string(index);
  }

 private:
  std::vector<SceneObject*> _pool;
};
REGISTER_TYPE(BenchCells);

void ScrollThroughFiveThousand(benchmark::State& state) {
  Game game;
  game.assets.AddJson("bench.json", R"({"BenchList": {
    "components": [{"type": "LayoutRect", "Size": [900, 900]}, {"type": "RecyclingList", "Content": "content"},
                   {"type": "BenchCells"}],
    "children": [{"name": "content", "components": [
      {"type": "LayoutRect", "Anchor": "TopRow", "Fits": "Height"},
      {"type": "GridLayout", "CellSize": [390, 108], "Spacing": 12}]}]}})");
  auto& object = Instantiate(*game.assets.Load<SceneObject>("BenchList"), &game.canvas);
  auto* list = object.Find<RecyclingList>();
  auto* cells = object.Find<BenchCells>();
  list->Cells = cells;
  list->Data = cells;
  list->SetTotal(5000);
  game.world.Frame(1 / 60.0);
  float speed = 40;
  for (auto _ : state) {
    list->MoveBy({0, speed});
    game.world.Frame(1 / 60.0);
    float part = list->NormalizedPosition().y;
    if (part < 0.01f || part > 0.99f) speed = part < 0.5f ? -40.f : 40.f;
  }
  state.counters["cells"] = static_cast<double>(object.ChildAt("content")->Children().size());
}
BENCHMARK(ScrollThroughFiveThousand)->Unit(benchmark::kMicrosecond);

}  // namespace
