// Starting the game has to take less than half a second, and a second in the training room without drawing
// less than 10 ms.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include "game/app/game_app.h"

namespace {

struct Folder {
  ~Folder() { std::filesystem::remove_all(path); }
  std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("marrowgate-bench-" + std::to_string(getpid()));
};

engine::AppOptions Unseen(const Folder& folder) {
  return {.ContentFolder = engine::App::FindContent(), .DataFolder = folder.path, .HasWindow = false};
}

void StartToFirstFrame(benchmark::State& state) {
  Folder folder;
  for (auto _ : state) game::GameApp(Unseen(folder)).Frame(0);
}
BENCHMARK(StartToFirstFrame)->Unit(benchmark::kMillisecond);

void SecondInTrainingRoom(benchmark::State& state) {
  Folder folder;
  game::GameApp app(Unseen(folder));
  engine::Drawing::Current().DrawsEachFrame = false;
  for (auto _ : state)
    for (int i = 0; i < 60; ++i) app.Frame(1 / 60.0);
}
BENCHMARK(SecondInTrainingRoom)->Unit(benchmark::kMillisecond);

}  // namespace
