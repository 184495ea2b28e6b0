#include <benchmark/benchmark.h>

#include "game/core/chance/deterministic_random.h"

namespace {

// Each draw reads the player's clock; it stays below 100 ns, because a shuffle takes one for each element.
void StreamDraw(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(game::DeterministicRandom::Loots.RandomRange(0, 100));
}
BENCHMARK(StreamDraw);

}  // namespace
