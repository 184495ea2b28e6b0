#pragma once

#include <charconv>
#include <optional>
#include <string>

namespace game {

// What somebody wrote, if it is a whole number and nothing else.
inline std::optional<int> NumberIn(const std::string& text) {
  int number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  bool isNumber = error == std::errc() && end == text.data() + text.size();
  return isNumber ? std::optional(number) : std::nullopt;
}

}  // namespace game
