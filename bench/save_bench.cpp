#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "game/save/save_file.h"

// Reading and writing the save of a player who owns a lot must take less than three times as long as
// enciphering its bytes alone.

namespace game {
namespace {

const SaveKey Key("0123456789abcdef0123456789abcdef");
const engine::DateTime Now(2024, 5, 8);

std::string IdOf(int thing) { return fmt::format("{:08x}-0ce4-43b5-a0a3-1f2e53be531e", thing); }

SerializableFullSaveState RichSave() {
  SerializableFullSaveState save;
  auto& items = save.Inventory.emplace().StackableItems;
  for (int i = 0; i < 2000; ++i)
    items.push_back({TechnicalInventoryItemType::Resource, SerializableInventoryItemState{IdOf(i), i}});
  auto& gears = save.Gear.emplace().Gears;
  for (int i = 0; i < 500; ++i)
    gears.push_back({{"Alchemist_Monocle", 1}, IdOf(i), IdOf(i % 5), 11, {1, 2, 3}, {4, 5}, false});
  return save;
}

void EncipherSave(benchmark::State& state) {
  Writer body;
  body.Write(CurrentSaveVersion);
  body.Write(RichSave());
  for (auto _ : state) benchmark::DoNotOptimize(EncryptData(body.Written(), Key));
  state.SetBytesProcessed(state.iterations() * body.Written().size());
}
BENCHMARK(EncipherSave);

void ReadAndWriteSave(benchmark::State& state) {
  auto file = EncodeFullSave(RichSave(), Key);
  for (auto _ : state) {
    auto save = std::get<LoadedSave>(DecodeFullSave(file, Key, Now));
    benchmark::DoNotOptimize(EncodeFullSave(save.FullSave, Key));
  }
  state.SetBytesProcessed(state.iterations() * file.size());
}
BENCHMARK(ReadAndWriteSave);

}  // namespace
}  // namespace game
