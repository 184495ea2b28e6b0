// Music is made on a thread of its own, while the game goes on in silence: no piece may take longer than 0.3
// s.
#include <benchmark/benchmark.h>

#include "engine/sound/sound.h"

using namespace engine;

namespace {

void LongestPiece(benchmark::State& state) {
  Assets assets("content");
  Ref<SoundEvent> longest;
  auto notes = [](const SoundEvent& piece) {
    size_t letters = 0;
    for (const auto& track : piece.Tracks)
      for (const auto& voice : track.Voices) letters += voice.Notes.size();
    return letters;
  };
  for (const auto& key : assets.Keys())
    if (key.starts_with("Music"))
      if (auto piece = assets.Load<SoundEvent>(key); !longest || notes(*piece) > notes(*longest))
        longest = piece;

  state.SetLabel(longest->AssetName());
  for (auto _ : state)
    for (const auto& track : longest->Tracks)
      benchmark::DoNotOptimize(RenderVoices(track.Voices, longest->BeatsPerMinute, longest->LoopBeats));
}
BENCHMARK(LongestPiece)->Unit(benchmark::kMillisecond);

}  // namespace
