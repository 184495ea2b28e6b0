#pragma once

#include <algorithm>
#include <concepts>
#include <iterator>
#include <ranges>
#include <utility>
#include <vector>

#include "engine/errors.h"
#include "game/core/chance/deterministic_random.h"

namespace game {

// How the game chooses and orders by chance. Each operation takes a fixed number of draws, because a seeded
// run replays only while that number stays the same.

// One draw; an empty input takes none and gives an empty element.
template <std::ranges::forward_range Elements>
auto RandomElement(Elements&& elements, DeterministicRandom* stream = nullptr) {
  int count = static_cast<int>(std::ranges::distance(elements));
  if (count == 0) return std::ranges::range_value_t<Elements>();
  return std::ranges::range_value_t<Elements>(
      *std::ranges::next(std::ranges::begin(elements), RandomRange(0, count, stream)));
}

// One draw; an element with twice the weight of another is chosen twice as often. Weights below 0 count as 0,
// and where all are 0 the first element is chosen. An empty input is an error.
template <std::ranges::forward_range Elements, class Weight>
auto RandomElementByWeight(Elements&& elements, Weight weightSelector,
                           DeterministicRandom* stream = nullptr) {
  auto weightOf = [&](const auto& element) {
    return std::max(0.f, static_cast<float>(weightSelector(element)));
  };
  double total = 0;
  for (const auto& element : elements) total += weightOf(element);
  float target = static_cast<float>(total) * RandomRange(0.f, 1.f, stream);

  auto chosen = std::ranges::begin(elements), end = std::ranges::end(elements);
  if (chosen == end) throw engine::ArgumentOutOfRange("elements", 0, "has nothing to choose from");
  float reached = weightOf(*chosen);
  // Rounding can leave the sum of all weights just below the target: then it is the last element.
  for (auto next = std::next(chosen); reached < target && next != end; ++next) {
    chosen = next;
    reached += weightOf(*chosen);
  }
  return std::ranges::range_value_t<Elements>(*chosen);
}

// One draw for each element it gives: at most `amount`, none of them twice.
template <std::ranges::forward_range Elements>
auto MultipleRandomElements(Elements&& elements, int amount, DeterministicRandom* stream = nullptr) {
  using Element = std::ranges::range_value_t<Elements>;
  std::vector<Element> left(std::ranges::begin(elements), std::ranges::end(elements)), chosen;
  while (!left.empty() && static_cast<int>(chosen.size()) < amount) {
    auto drawn = left.begin() + RandomRange(0, static_cast<int>(left.size()), stream);
    chosen.push_back(*drawn);
    if constexpr (std::equality_comparable<Element>) drawn = std::find(left.begin(), drawn, *drawn);
    left.erase(drawn);
  }
  return chosen;
}

// One draw for each element. Where two draw the same key, they keep their order.
template <std::ranges::forward_range Elements>
auto Shuffled(const Elements& elements, DeterministicRandom* stream = nullptr) {
  using Element = std::ranges::range_value_t<Elements>;
  std::vector<std::pair<int, Element>> keyed;
  for (const auto& element : elements) keyed.emplace_back(RandomRange(0, 1'000'000, stream), element);
  std::ranges::stable_sort(keyed, {}, &std::pair<int, Element>::first);
  std::vector<Element> shuffled;
  for (auto& [key, element] : keyed) shuffled.push_back(std::move(element));
  return shuffled;
}

template <class Element>
void Shuffle(std::vector<Element>& list, DeterministicRandom* stream = nullptr) {
  list = Shuffled(list, stream);
}

}  // namespace game
