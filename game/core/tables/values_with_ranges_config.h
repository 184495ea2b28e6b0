#pragma once

#include <algorithm>
#include <vector>

#include "engine/fields.h"

namespace game {

int CurrentAdventurerLevel();

// A value that applies from a threshold on.
template <class T>
class ValueForRangeConfig {
 public:
  AUTHORED(engine::None, _start, _value)

  int Start() const { return _start; }
  const T& Value() const { return _value; }

 private:
  int _start = 0;
  T _value{};
};

// A value that changes in steps, with a level or a count.
template <class T>
class ValuesWithRangesConfig {
 public:
  AUTHORED(engine::None, _valuesForRanges)

  // The last step in the list that starts at or below the value; null below all of them.
  const ValueForRangeConfig<T>* TryGetValueForRange(int value) const {
    auto applies = [&](const auto& step) { return step.Start() <= value; };
    auto last = std::find_if(_valuesForRanges.rbegin(), _valuesForRanges.rend(), applies);
    return last == _valuesForRanges.rend() ? nullptr : &*last;
  }
  const ValueForRangeConfig<T>& GetValueForRange(int value) const {  // or the type's default
    static const ValueForRangeConfig<T> none;
    auto* step = TryGetValueForRange(value);
    return step ? *step : none;
  }
  const ValueForRangeConfig<T>& GetValueForCurrentAdventurerLevel() const {
    return GetValueForRange(CurrentAdventurerLevel());
  }

 private:
  std::vector<ValueForRangeConfig<T>> _valuesForRanges;
};

}  // namespace game
