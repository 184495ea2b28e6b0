#pragma once

#include <cmath>

namespace engine {

// A place, direction or size in the world: x to the right, y up, one tile is one unit.
struct Vec2 {
  float x = 0, y = 0;

  float SquaredLength() const { return x * x + y * y; }
  float Length() const { return static_cast<float>(ExactLength()); }
  // The same direction with length 1; a vector without length has none and stays (0, 0).
  Vec2 Normalized() const {
    double length = ExactLength();
    return length > 0 ? Vec2{static_cast<float>(x / length), static_cast<float>(y / length)} : Vec2{};
  }

  bool operator==(const Vec2&) const = default;
  Vec2 operator-() const { return {-x, -y}; }
  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(Vec2 a, float factor) { return {a.x * factor, a.y * factor}; }
  friend Vec2 operator/(Vec2 a, float divisor) { return {a.x / divisor, a.y / divisor}; }
  Vec2& operator+=(Vec2 other) { return *this = *this + other; }
  Vec2& operator-=(Vec2 other) { return *this = *this - other; }
  Vec2& operator*=(float factor) { return *this = *this * factor; }

 private:
  // The square of a tiny float is 0 in a float, but not in a double.
  double ExactLength() const { return std::sqrt(double(x) * x + double(y) * y); }
};

}  // namespace engine
