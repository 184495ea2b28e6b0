#include "game/save/bytes.h"

#include <fmt/format.h>

namespace game {

void ReadError::AddOuter(std::string_view field) {
  bool isNested = !Field.empty() && Field[0] != '[';
  Field = fmt::format("{}{}{}", field, isNested ? "." : "", Field);
}

std::string ReadError::Place() const {
  return Field.empty() ? fmt::format("byte {}", Position) : fmt::format("{} (byte {})", Field, Position);
}

int32_t Reader::Count() {
  auto count = std::max(0, Read<int32_t>());
  if (static_cast<size_t>(count) > Remaining())
    Fail(fmt::format("{} elements are announced, {} bytes are left", count, Remaining()));
  return count;
}

size_t Reader::TextLength() {
  uint64_t length = 0;
  for (int shift = 0; shift < 35; shift += 7) {
    uint8_t group = Read<uint8_t>();
    length |= uint64_t(group & 0x7f) << shift;
    if (group < 0x80) {
      if (length > INT32_MAX) break;
      return length;
    }
  }
  Fail("the length of a text is malformed");
}

void Reader::FailAtEnd(size_t length) const {
  Fail(fmt::format("{} bytes are expected, {} are left", length, Remaining()));
}

void Writer::WriteText(std::string_view text) {
  auto length = static_cast<uint32_t>(text.size());
  for (; length >= 0x80; length >>= 7) Write(static_cast<uint8_t>(length | 0x80));
  Write(static_cast<uint8_t>(length));
  Raw({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void Writer::Reserve(size_t capacity) {
  auto bytes = std::make_unique_for_overwrite<uint8_t[]>(capacity);
  std::copy_n(_bytes.get(), _size, bytes.get());
  _bytes = std::move(bytes);
  _capacity = capacity;
}

void Facts::AddInt(const std::string& key, int32_t amount) {
  auto* fact = Find(key);
  auto* before = fact ? std::get_if<int32_t>(fact) : nullptr;
  // Damaged amounts may wrap around, never misbehave.
  Set(key, static_cast<int32_t>(uint32_t(before ? *before : 0) + uint32_t(amount)));
}

}  // namespace game
