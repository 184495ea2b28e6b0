#pragma once

#include <algorithm>
#include <functional>
#include <ranges>
#include <type_traits>
#include <vector>

#include "engine/errors.h"
#include "engine/ordered_map.h"

namespace game {

template <class Key, class Value>
Value GetValueOrDefault(const engine::OrderedMap<Key, Value>& map, const std::type_identity_t<Key>& key,
                        std::type_identity_t<Value> fallback = {}) {
  const Value* value = map.Find(key);
  return value ? *value : fallback;
}

// Or one whose projection is the element: Contains(configs, id, &Config::Id).
template <std::ranges::input_range Elements, class Element, class Projection = std::identity>
bool Contains(const Elements& elements, const Element& element, Projection projection = {}) {
  return std::ranges::find(elements, element, projection) != std::ranges::end(elements);
}

// The place of the first or last element that matches, or -1.
template <std::ranges::forward_range Elements, class Condition>
int IndexOfFirst(const Elements& elements, Condition matches) {
  auto found = std::ranges::find_if(elements, matches);
  if (found == std::ranges::end(elements)) return -1;
  return static_cast<int>(std::ranges::distance(std::ranges::begin(elements), found));
}
template <std::ranges::bidirectional_range Elements, class Condition>
int IndexOfLast(const Elements& elements, Condition matches) {
  int fromEnd = IndexOfFirst(std::views::reverse(elements), matches);
  return fromEnd == -1 ? -1 : static_cast<int>(std::ranges::distance(elements)) - 1 - fromEnd;
}

// The neighbour of the first match. The list is a ring; without a match its first or last element is taken.
template <class Element, class Condition>
Element TakeNextOneInList(const std::vector<Element>& list, Condition matches) {
  if (list.empty()) throw engine::ArgumentOutOfRange("list", 0, "has no next element");
  return list[(IndexOfFirst(list, matches) + 1) % list.size()];
}
template <class Element, class Condition>
Element TakePreviousOneInList(const std::vector<Element>& list, Condition matches) {
  if (list.empty()) throw engine::OperationInvalid("the list has no last element");
  int match = IndexOfFirst(list, matches);
  return match <= 0 ? list.back() : list[match - 1];
}

}  // namespace game
