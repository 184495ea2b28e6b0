#include <gmock/gmock.h>

#include <climits>
#include <limits>
#include <numeric>

#include "engine/random.h"
#include "game/core/collections.h"
#include "game/core/misc_math.h"
#include "game/core/terms/fighter_direction_type.h"

using namespace game;
using engine::Vec2;
using testing::ElementsAre;
using enum FighterDirectionType;

namespace {

constexpr Vec2 DownVector{0, -1};

TEST(MiscMath, ReadsAnglesFromTheDownVector) {
  EXPECT_FLOAT_EQ(MiscMath::AngleWithVector({1, 0}, DownVector), 90);
  EXPECT_FLOAT_EQ(MiscMath::AngleWithVector({-3, 0}, DownVector), -90);
  EXPECT_FLOAT_EQ(MiscMath::AngleWithVector({0, 2}, DownVector), 180);
  EXPECT_EQ(MiscMath::AngleWithVector({0, 0}, DownVector), 0);

  Vec2 opposite = MiscMath::VectorFromAngleWithDown(90);
  EXPECT_NEAR(opposite.x, -1, 1e-6);
  EXPECT_NEAR(opposite.y, 0, 1e-6);
}

TEST(MiscMath, KeepsAnglesAndRemaindersInTheirBounds) {
  struct {
    float angle, harmonized;
  } angles[] = {{180, 180}, {-180, -180}, {540, 180}, {-540, -180}, {-190, 170}, {181, -179}, {3.6e9f, 0}};
  for (auto [angle, harmonized] : angles) EXPECT_EQ(MiscMath::HarmonizeAngle(angle), harmonized) << angle;

  struct {
    float a, b, rest;
  } remainders[] = {{-0.5f, 2, 1.5f}, {5, 2, 1}, {-4, 2, 0}, {-1e-10f, 2, 0}, {-3e9f, 2, 0}, {3, 0, 0}};
  for (auto [a, b, rest] : remainders) EXPECT_EQ(MiscMath::TrueModulo(a, b), rest) << a << " by " << b;

  // These once went round for ever.
  constexpr float Infinity = std::numeric_limits<float>::infinity();
  EXPECT_TRUE(std::isnan(MiscMath::HarmonizeAngle(Infinity)));
  EXPECT_TRUE(std::isnan(MiscMath::TrueModulo(-Infinity, 2)));
}

TEST(MiscMath, FacesOneOfFourWays) {
  struct {
    Vec2 vector;
    FighterDirectionType facing;
  } cases[] = {{{1, 1}, Up}, {{1, -1}, Down}, {{0, 0}, Down}, {{-2, 1}, Left}, {{2, 1}, Right}};
  for (auto& [vector, facing] : cases) EXPECT_EQ(MiscMath::DirectionFromVector(vector), facing);
  for (auto facing : {Down, Right, Up, Left})
    EXPECT_EQ(MiscMath::DirectionFromVector(MiscMath::VectorFromDirection(facing)), facing);
  EXPECT_THROW(MiscMath::VectorFromDirection(FighterDirectionType(4)), engine::ArgumentOutOfRange);
}

TEST(MiscMath, TurnsAnOffsetTowardsItsTarget) {
  EXPECT_EQ(MiscMath::PositionWithRelativeOffset({1, 1}, {5, 1}, {2, 3}), (Vec2{3, -2}));
  EXPECT_EQ(MiscMath::PositionWithRelativeOffset({1, 1}, {1, 1}, {2, 3}), (Vec2{0, 0}));
}

TEST(MiscMath, SplitsIntoPartsThatAddUp) {
  EXPECT_THAT(MiscMath::Split(10, 3), ElementsAre(3, 3, 4));
  EXPECT_THAT(MiscMath::Split(10, 4), ElementsAre(2, 3, 2, 3));
  EXPECT_THAT(MiscMath::Split(-10, 3), ElementsAre(-4, -3, -3));
  EXPECT_THAT(MiscMath::Split(7, 1), ElementsAre(7));
  EXPECT_THAT(MiscMath::Split(7, 0), ElementsAre());
  for (int number = -30; number <= 30; ++number) {
    for (int amount = 1; amount <= 12; ++amount) {
      auto parts = MiscMath::Split(number, amount);
      EXPECT_EQ(std::accumulate(parts.begin(), parts.end(), 0), number);
      EXPECT_LE(std::ranges::max(parts) - std::ranges::min(parts), 1) << number << " in " << amount;
    }
  }
  EXPECT_THAT(MiscMath::SplitWithoutBalancing(10, 3), ElementsAre(4, 4, 2));
  EXPECT_THAT(MiscMath::SplitWithoutBalancing(2, 4), ElementsAre(1, 1, 0, 0));
  EXPECT_THAT(MiscMath::SplitWithoutBalancing(2, 0), ElementsAre());
}

TEST(MiscMath, RoundsUpAsOftenAsTheFractionSays) {
  engine::Random::Seed(42);
  int sum = 0;
  for (int i = 0; i < 10'000; ++i) sum += MiscMath::RoundRandomlyWeighted(2.25f);
  EXPECT_NEAR(sum, 22'500, 200);
  EXPECT_EQ(MiscMath::RoundRandomlyWeighted(3), 3);
  EXPECT_EQ(MiscMath::RoundRandomlyWeighted(-2.25f), -3);
}

TEST(MiscMath, EasesOutToExactlyOne) {
  EXPECT_EQ(MiscMath::EaseOutExpo(0), 0);
  EXPECT_NEAR(MiscMath::EaseOutExpo(0.5f), 0.96875f, 1e-6);
  EXPECT_EQ(MiscMath::EaseOutExpo(0.9999995f), 1);
}

TEST(MiscMath, ShortensNumbersToFourCharacters) {
  struct {
    int number;
    const char *fixed, *grouped;
  } cases[] = {
      {999, "999", "999"},
      {1000, "1000", "1000"},
      {10'000, "10k", "10k"},
      {12'345, "12k", "12k"},
      {123'456, "123k", "123k"},
      {999'999, "1000k", "1,000k"},
      {1'000'000, "1.0M", "1.0M"},
      {1'150'000, "1.2M", "1.2M"},
      {INT_MAX, "2.1B", "2.1B"},
      {-999, "-999", "-999"},
      {-123'456, "-123,456", "-123,456"},
  };
  for (auto [number, fixed, grouped] : cases) {
    EXPECT_EQ(MiscMath::ToReadableString(number, 4, false), fixed);
    EXPECT_EQ(MiscMath::ToReadableString(number, 4, true), grouped);
  }
  EXPECT_EQ(MiscMath::ToReadableString(2.5f, 4), "2");
}

TEST(Collections, FindPlacesAndNeighbours) {
  std::vector<int> list{5, 6, 7, 6};
  auto is = [](int wanted) { return [=](int element) { return element == wanted; }; };
  EXPECT_EQ(IndexOfFirst(list, is(6)), 1);
  EXPECT_EQ(IndexOfLast(list, is(6)), 3);
  EXPECT_EQ(IndexOfLast(list, is(5)), 0);
  EXPECT_EQ(IndexOfLast(list, is(9)), -1);

  engine::OrderedMap<std::string, int> amounts{{"wood", 3}};
  EXPECT_EQ(GetValueOrDefault(amounts, "wood"), 3);
  EXPECT_EQ(GetValueOrDefault(amounts, "iron"), 0);
  EXPECT_EQ(GetValueOrDefault(amounts, "iron", 7), 7);

  std::vector<int> ring{5, 6, 7}, empty;
  EXPECT_EQ(TakeNextOneInList(ring, is(5)), 6);
  EXPECT_EQ(TakeNextOneInList(ring, is(7)), 5);
  EXPECT_EQ(TakeNextOneInList(ring, is(9)), 5);
  EXPECT_EQ(TakePreviousOneInList(ring, is(7)), 6);
  EXPECT_EQ(TakePreviousOneInList(ring, is(5)), 7);
  EXPECT_EQ(TakePreviousOneInList(ring, is(9)), 7);
  EXPECT_THROW(TakeNextOneInList(empty, is(5)), engine::ArgumentOutOfRange);
  EXPECT_THROW(TakePreviousOneInList(empty, is(5)), engine::OperationInvalid);
}

}  // namespace
