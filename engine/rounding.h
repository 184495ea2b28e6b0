#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

// Towards zero. What an int can't hold becomes the nearest int; what is infinite or no number at all becomes
// the smallest, so that a division by zero never pays or hurts.
inline int Truncated(double value) {
  using Int = std::numeric_limits<int>;
  return std::isfinite(value) ? static_cast<int>(std::clamp<double>(value, Int::min(), Int::max()))
                              : Int::min();
}

// The one rounding of damage and of shown values: 2.5 and 1.5 are both 2.
inline int RoundHalfEven(double value) { return Truncated(std::nearbyint(value)); }

}  // namespace engine
