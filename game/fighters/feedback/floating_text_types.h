#pragma once

#include "engine/vec.h"

namespace game {

// A larger text is shown first, and is never pushed out by a smaller one.
enum class FloatingTextSize { Xs = 0, S = 1, M = 2, L = 3 };

enum class FloatingTextColorType { Single = 0, Dual = 1 };

// One colour, or one above the other. How opaque a text is, the player decides.
struct FloatingTextColor {
  engine::Color Color1, Color2{0, 0, 0, 0};
  FloatingTextColorType ColorType = FloatingTextColorType::Single;

  FloatingTextColor() = default;
  explicit FloatingTextColor(engine::Color color) : Color1(color) {}
  FloatingTextColor(engine::Color top, engine::Color bottom)
      : Color1(top), Color2(bottom), ColorType(FloatingTextColorType::Dual) {}
};

}  // namespace game
