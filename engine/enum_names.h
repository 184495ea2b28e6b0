#pragma once

#include <array>
#include <optional>
#include <string_view>
#include <type_traits>
#include <utility>

namespace engine {

// The names of an enumeration's values as the compiler knows them, for values from -1 to 254. Content names
// them; saves hold their numbers.
namespace enum_names {
constexpr int First = -1, Count = 256;

template <auto Value>
constexpr std::string_view Named() {  // "(E)7" where the enumeration has no such value, else "ns::E::Name"
  std::string_view text = __PRETTY_FUNCTION__;
  text = text.substr(0, text.rfind(']'));
  text = text.substr(text.find("Value = ") + 8);
  char first = text[text.rfind(')') + 1];  // of the number behind a cast; ':' behind an unnamed namespace
  bool isNamed = text.rfind(')') == text.npos || first == ':';
  return isNamed ? text.substr(text.rfind(':') + 1) : std::string_view();
}

template <class Enum, size_t... Index>
constexpr std::array<std::string_view, Count> All(std::index_sequence<Index...>) {
  return {Named<static_cast<Enum>(static_cast<int>(Index) + First)>()...};
}

template <class Enum>
inline constexpr auto Table = All<Enum>(std::make_index_sequence<Count>());
}  // namespace enum_names

template <class Enum>
constexpr std::string_view NameOf(Enum value) {  // empty when the enumeration has no such value
  auto index = static_cast<long long>(value) - enum_names::First;
  return index < 0 || index >= enum_names::Count ? std::string_view() : enum_names::Table<Enum>[index];
}

template <class Enum>
std::optional<Enum> ValueNamed(std::string_view name) {
  for (int i = 0; i < enum_names::Count; ++i)
    if (!name.empty() && enum_names::Table<Enum>[i] == name) return static_cast<Enum>(i + enum_names::First);
  return {};
}

}  // namespace engine
