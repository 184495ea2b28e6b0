#include "game/core/misc_math.h"

#include <algorithm>
#include <cmath>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/number_text.h"
#include "engine/random.h"
#include "engine/rounding.h"
#include "game/core/terms/fighter_direction_type.h"

namespace game::MiscMath {

float AngleWithVector(Vec2 vector, Vec2 from) {
  float squaredLengths = vector.SquaredLength() * from.SquaredLength();
  if (squaredLengths < 1e-30f) return 0;
  float cosine = engine::Dot(vector, from) / std::sqrt(squaredLengths);
  float angle = std::acos(std::clamp(cosine, -1.f, 1.f)) * engine::Degrees;
  return engine::Cross(from, vector) < 0 ? -angle : angle;
}

Vec2 VectorFromAngleWithDown(float angle) { return Vec2{0, 1}.Rotated(angle); }

float HarmonizeAngle(float angle) {
  float rest = std::fmod(angle, 360.f);
  if (rest > 180) return rest - 360;
  return rest < -180 ? rest + 360 : rest;
}

float TurnedTowards(float angle, float wanted, float largestTurn) {
  return HarmonizeAngle(angle + std::clamp(HarmonizeAngle(wanted - angle), -largestTurn, largestTurn));
}

FighterDirectionType DirectionFromVector(Vec2 vector) {
  if (std::abs(vector.x) > std::abs(vector.y))
    return vector.x > 0 ? FighterDirectionType::Right : FighterDirectionType::Left;
  return vector.y > 0 ? FighterDirectionType::Up : FighterDirectionType::Down;
}

Vec2 VectorFromDirection(FighterDirectionType direction) {
  switch (direction) {
    case FighterDirectionType::Down:
      return {0, -1};
    case FighterDirectionType::Right:
      return {1, 0};
    case FighterDirectionType::Up:
      return {0, 1};
    case FighterDirectionType::Left:
      return {-1, 0};
  }
  throw engine::ArgumentOutOfRange("direction", direction, "Direction not supported");
}

Vec2 PositionWithRelativeOffset(Vec2 from, Vec2 to, Vec2 offset) {
  Vec2 ahead = (to - from).Normalized(), right = {ahead.y, -ahead.x};
  return right * offset.x + ahead * offset.y;
}

std::pair<int, int> ToTilemapPosition(Vec2 worldPosition) {
  return {static_cast<int>(std::floor(worldPosition.x)), static_cast<int>(std::floor(worldPosition.y))};
}

float TrueModulo(float a, float b) {
  if (b == 0) {
    engine::Log::Error("Cannot have 0 as b");
    return 0;
  }
  float rest = std::fmod(a, b);
  return rest < 0 ? std::fmod(rest + b, b) : rest;
}

bool Approximates(float a, float b, float epsilon) { return std::abs(a - b) < epsilon; }

float GetTimeFromDistanceAndSpeed(float speed, float distance) { return std::abs(distance / speed); }

float EaseOutExpo(float x) {
  bool isAtEnd = Approximates(x, 1, 1e-6f * std::max(std::abs(x), 1.f));
  return isAtEnd ? 1 : 1 - std::exp2(-10 * x);
}

float RandomSign(float value) { return engine::Random::Range(0, 2) == 1 ? -value : value; }

int RoundRandomlyWeighted(float number) {
  float fraction = number - std::trunc(number);
  bool roundsUp = engine::Random::Range(0.f, 1.f) < fraction;
  return engine::Truncated(roundsUp ? std::ceil(number) : std::floor(number));
}

std::vector<int> Split(int number, int splitAmount) {
  if (splitAmount == 0) return {};
  std::vector<int> parts;
  int given = 0;
  for (int count = 1; count < splitAmount; ++count) {
    int sum = engine::Truncated(std::floor(double(number) * count / splitAmount));
    parts.push_back(sum - given);
    given = sum;
  }
  parts.push_back(number - given);
  return parts;
}

std::vector<int> SplitWithoutBalancing(int number, int splitAmount) {
  std::vector<int> parts;
  int share = engine::Truncated(std::ceil(double(number) / splitAmount));
  for (int given = 0; static_cast<int>(parts.size()) < splitAmount; given += parts.back())
    parts.push_back(std::min(share, number - given));
  return parts;
}

std::string ToReadableString(int a, int maxCharacters, bool floorValue) {
  const engine::NumberStyle everywhere;
  std::string plain = std::to_string(a);
  if (static_cast<int>(plain.size()) <= maxCharacters) return plain;
  if (a < 1000) return engine::GroupedText(a, 0, everywhere);

  const char* suffix = "kMB";  // an int ends at 2.1B
  float shown = static_cast<float>(a) / 1000;
  for (; shown >= 1000; ++suffix) shown /= 1000;

  auto text = [&](int decimals) {
    auto write = floorValue ? engine::GroupedText : engine::FixedText;
    return write(shown, decimals, everywhere) + *suffix;
  };
  int decimals = std::max(0, maxCharacters - 2);
  std::string full = text(decimals);
  int excess = static_cast<int>(full.size()) - maxCharacters;
  return excess <= 0 ? full : text(std::max(0, decimals - excess));
}

std::string ToReadableString(float a, int maxCharacters, bool floorValue) {
  return ToReadableString(engine::RoundHalfEven(a), maxCharacters, floorValue);
}

}  // namespace game::MiscMath
