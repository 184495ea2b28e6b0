#pragma once

#include <cmath>
#include <cstdint>

namespace engine {

constexpr float Degrees = 57.29577951308232f;  // in one radian

struct Vec2 {
  float x = 0, y = 0;

  friend constexpr bool operator==(Vec2, Vec2) = default;
  friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Vec2 operator-(Vec2 a) { return {-a.x, -a.y}; }
  friend constexpr Vec2 operator*(Vec2 a, float factor) { return {a.x * factor, a.y * factor}; }
  friend constexpr Vec2 operator*(float factor, Vec2 a) { return a * factor; }
  friend constexpr Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
  friend constexpr Vec2 operator/(Vec2 a, float divisor) { return {a.x / divisor, a.y / divisor}; }
  friend constexpr Vec2 operator/(Vec2 a, Vec2 b) { return {a.x / b.x, a.y / b.y}; }
  constexpr Vec2& operator+=(Vec2 other) { return *this = *this + other; }
  constexpr Vec2& operator-=(Vec2 other) { return *this = *this - other; }
  constexpr Vec2& operator*=(float factor) { return *this = *this * factor; }

  constexpr float SquaredLength() const { return x * x + y * y; }
  float Length() const { return std::sqrt(SquaredLength()); }
  Vec2 Normalized() const {  // zero stays zero
    float length = Length();
    return length > 0 ? *this / length : Vec2{};
  }
  Vec2 Shortened(float longest) const {  // no longer than that
    return SquaredLength() > longest * longest ? Normalized() * longest : *this;
  }
  Vec2 Rotated(float degrees) const {  // counter-clockwise
    float cosine = std::cos(degrees / Degrees), sine = std::sin(degrees / Degrees);
    return {x * cosine - y * sine, x * sine + y * cosine};
  }
  bool IsFinite() const { return std::isfinite(x) && std::isfinite(y); }
};

constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
constexpr float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
constexpr Vec2 Min(Vec2 a, Vec2 b) { return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y}; }
constexpr Vec2 Max(Vec2 a, Vec2 b) { return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y}; }
constexpr Vec2 Lerp(Vec2 from, Vec2 to, float part) { return from + (to - from) * part; }
constexpr float Lerp(float from, float to, float part) { return from + (to - from) * part; }

struct Rect {
  Vec2 min, max;

  friend constexpr bool operator==(const Rect&, const Rect&) = default;
  constexpr Vec2 Size() const { return max - min; }
  constexpr Vec2 Center() const { return (min + max) / 2; }
  constexpr Rect Shared(const Rect& other) const {  // what lies in both; turned inside out when nothing does
    return {Max(min, other.min), Min(max, other.max)};
  }
  constexpr bool Contains(Vec2 point) const {
    return point.x >= min.x && point.x < max.x && point.y >= min.y && point.y < max.y;
  }
};

struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  friend constexpr bool operator==(const Color&, const Color&) = default;
  friend constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};
constexpr Color Lerp(Color from, Color to, float part) {
  return {Lerp(from.r, to.r, part), Lerp(from.g, to.g, part), Lerp(from.b, to.b, part),
          Lerp(from.a, to.a, part)};
}

// Where an object stands: the images of its own axes and of its origin.
struct Transform {
  Vec2 right{1, 0}, up{0, 1}, origin;

  static Transform Of(Vec2 position, float degrees, Vec2 scale) {
    Vec2 right = Vec2{1, 0}.Rotated(degrees);
    return {right * scale.x, Vec2{-right.y, right.x} * scale.y, position};
  }
  constexpr Vec2 Direction(Vec2 local) const { return right * local.x + up * local.y; }
  constexpr Vec2 Point(Vec2 local) const { return Direction(local) + origin; }
  constexpr Transform operator*(const Transform& inner) const {
    return {Direction(inner.right), Direction(inner.up), Point(inner.origin)};
  }
  Vec2 InverseDirection(Vec2 world) const {  // zero where the object is squeezed flat
    float area = Cross(right, up);
    return area == 0 ? Vec2{} : Vec2{Cross(world, up) / area, Cross(right, world) / area};
  }
  Vec2 InversePoint(Vec2 world) const { return InverseDirection(world - origin); }
  float Rotation() const { return std::atan2(right.y, right.x) * Degrees; }
  Vec2 Scale() const { return {right.Length(), Cross(right, up) < 0 ? -up.Length() : up.Length()}; }
};

}  // namespace engine
