#pragma once

#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// The highest value that has a name. An enumeration with higher ones says so beside its definition.
template <class Enum>
inline constexpr int HighestNamed = 254;

// The names of an enumeration's values as the compiler knows them, from -1 on. Content names them; saves hold
// their numbers.
namespace enum_names {
constexpr int First = -1;
using Names = std::vector<std::string_view>;  // empty where the enumeration has no such value

// All values in one text: a function for each of them takes the compiler a tenth of a second an enumeration.
template <auto... Values>
std::string_view Listing() {
  return __PRETTY_FUNCTION__;
}
Names Parse(std::string_view listing, size_t count);

template <class Enum, int... Index>
Names All(std::integer_sequence<int, Index...>) {
  return Parse(Listing<static_cast<Enum>(Index + First)...>(), sizeof...(Index));
}

template <class Enum>
const Names& Table() {
  static const Names names = All<Enum>(std::make_integer_sequence<int, HighestNamed<Enum> - First + 1>());
  return names;
}
}  // namespace enum_names

template <class Enum>
std::string_view NameOf(Enum value) {  // empty when the enumeration has no such value
  const auto& names = enum_names::Table<Enum>();
  auto index = static_cast<long long>(value) - enum_names::First;
  return index < 0 || index >= static_cast<long long>(names.size()) ? std::string_view() : names[index];
}

template <class Enum>
std::optional<Enum> ValueNamed(std::string_view name) {
  const auto& names = enum_names::Table<Enum>();
  for (size_t i = 0; i < names.size(); ++i)
    if (!name.empty() && names[i] == name) return static_cast<Enum>(static_cast<int>(i) + enum_names::First);
  return {};
}

}  // namespace engine
