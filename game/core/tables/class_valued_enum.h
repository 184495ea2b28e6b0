#pragma once

#include "engine/errors.h"

namespace game {

// Gives each value of a plain enumeration one object that carries its data. Configs and saves store the plain
// value. `Self` lists its objects in `All`, in the order in which the game walks them.
template <class Self, class Base>
class ClassValuedEnum {
 public:
  Base BaseValue() const { return _baseValue; }

  static auto& GetFromBaseEnumValue(Base value) {
    for (auto* object : Self::All)
      if (object->BaseValue() == value) return *object;
    throw engine::ArgumentOutOfRange("value", value);
  }

  friend bool operator==(const Self& a, const Self& b) { return a.BaseValue() == b.BaseValue(); }

 protected:
  constexpr explicit ClassValuedEnum(Base value) : _baseValue(value) {}

 private:
  Base _baseValue;
};

}  // namespace game
