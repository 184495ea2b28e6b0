#pragma once

#include <fmt/ranges.h>

#include <string>
#include <string_view>

#include "game/save/bytes.h"

namespace game {

inline std::string Hex(std::span<const uint8_t> bytes) { return fmt::format("{:02x}", fmt::join(bytes, "")); }

inline Bytes BytesOfHex(std::string_view hex) {
  Bytes bytes;
  for (size_t i = 0; i + 1 < hex.size(); i += 2)
    bytes.push_back(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}

template <class T>
std::string HexOf(const T& value) {
  Writer writer;
  writer.Write(value);
  return Hex(writer.Written());
}

template <class T>
T FromHex(std::string_view hex) {
  auto bytes = BytesOfHex(hex);
  return Reader(bytes).Read<T>();
}

}  // namespace game
