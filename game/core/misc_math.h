#pragma once

#include <string>
#include <vector>

#include "engine/vec.h"

namespace game {
enum class FighterDirectionType;
}

// Numbers, angles and directions as the whole game reckons them. Angles are degrees, counter-clockwise.
namespace game::MiscMath {

using engine::Vec2;

// The angle that turns `from` onto `vector`, from -180 to 180. The game tells directions by their angle from
// the down vector: right is 90, left -90 and up 180.
float AngleWithVector(Vec2 vector, Vec2 from);
inline float AngleFromDown(Vec2 vector) { return AngleWithVector(vector, {0, -1}); }
// Points away from the direction that has this angle: up for 0.
Vec2 VectorFromAngleWithDown(float angle);
float HarmonizeAngle(float angle);                                  // the same angle between -180 and 180
float TurnedTowards(float angle, float wanted, float largestTurn);  // the shorter way

// Diagonals look up or down; so does no direction at all: down.
FighterDirectionType DirectionFromVector(Vec2 vector);
Vec2 VectorFromDirection(FighterDirectionType direction);

// The offset as seen when looking from one point to the other: its y leads there, its x to the right of that.
Vec2 PositionWithRelativeOffset(Vec2 from, Vec2 to, Vec2 offset);
std::pair<int, int> ToTilemapPosition(Vec2 worldPosition);  // the column and row of the tile there

float TrueModulo(float a, float b);  // never negative for a positive b
bool Approximates(float a, float b, float epsilon);
float GetTimeFromDistanceAndSpeed(float speed, float distance);
float EaseOutExpo(float x);

// These two draw from the global generator.
float RandomSign(float value);
int RoundRandomlyWeighted(float number);  // 2.25 is 3 once in four times, else 2

// Whole parts that add up to the number, as equal as can be: 10 in 4 is 2, 3, 2, 3.
std::vector<int> Split(int number, int splitAmount);
// The first parts are full, the rest is what remains: 10 in 4 is 3, 3, 3, 1.
std::vector<int> SplitWithoutBalancing(int number, int splitAmount);

// A short text such as 12k or 1.2M, the same in every language. The flag only writes thousands that rounding
// leaves in front of the suffix as 1,000k.
std::string ToReadableString(int a, int maxCharacters, bool floorValue = false);
std::string ToReadableString(float a, int maxCharacters, bool floorValue = false);

}  // namespace game::MiscMath
