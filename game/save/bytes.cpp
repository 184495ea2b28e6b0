#include "game/save/bytes.h"

#include <fmt/format.h>

#include <algorithm>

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

bool IsUtf8(std::string_view text) {
  for (size_t i = 0; i < text.size();) {
    auto first = static_cast<uint8_t>(text[i]);
    if (first < 0x80) {
      ++i;
      continue;
    }
    size_t length = first < 0xe0 ? 2 : first < 0xf0 ? 3 : 4;
    if (first < 0xc2 || first > 0xf4 || text.size() - i < length) return false;
    uint32_t letter = first & (0x7f >> length);
    for (size_t j = 1; j < length; ++j) {
      auto next = static_cast<uint8_t>(text[i + j]);
      if (next >> 6 != 0b10) return false;
      letter = letter << 6 | (next & 0x3f);
    }
    constexpr uint32_t Lowest[] = {0, 0, 0x80, 0x800, 0x10000};
    if (letter < Lowest[length] || letter > 0x10ffff || (letter >= 0xd800 && letter < 0xe000)) return false;
    i += length;
  }
  return true;
}

void Writer::WriteText(std::string_view text) {
  std::string mended;
  if (!IsUtf8(text)) {
    mended = text;
    std::ranges::replace_if(mended, [](char byte) { return static_cast<uint8_t>(byte) >= 0x80; }, '?');
    text = mended;
  }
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
