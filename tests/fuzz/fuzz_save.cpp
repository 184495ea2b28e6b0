// Throws damaged saves at the reader, and keeps those that reach further in the first folder it is given:
// build/check/fuzz_save -max_total_time=30 build/check/found_saves tests/fuzz/save_seeds

#include <cstdlib>

#include "game/save/save_file.h"

namespace game {
namespace {

const SaveKey Key("0123456789abcdef0123456789abcdef");
const engine::DateTime Now(2024, 5, 8);

void Require(bool condition) {
  if (!condition) std::abort();
}

template <class T>
Bytes Written(const T& record) {
  Writer writer;
  writer.Write(record);
  return writer.ToBytes();
}

}  // namespace
}  // namespace game

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace game;
  std::span file(data, size);

  // Whatever was read can be written, and reads as the same again.
  auto save = DecodeFullSave(file, Key, Now);
  if (auto* loaded = std::get_if<LoadedSave>(&save)) {
    auto again = DecodeFullSave(EncodeFullSave(loaded->FullSave, Key), Key, Now);
    Require(Written(std::get<LoadedSave>(again).FullSave) == Written(loaded->FullSave));
  }
  auto run = DecodeOngoingRun(file);
  if (auto* read = std::get_if<SerializableOngoingRunState>(&run)) {
    auto again = DecodeOngoingRun(EncodeOngoingRun(*read));
    Require(Written(std::get<SerializableOngoingRunState>(again)) == Written(*read));
  }
  return 0;
}
