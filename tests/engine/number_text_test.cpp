/*
 * Checks how numbers turn into text, with fixed decimals, with grouped digits or as short as they
 * go, plain and in a country's style, and how doubles turn into ints.
 */
#include "engine/number_text.h"

#include <gtest/gtest.h>

#include <climits>
#include <limits>

#include "engine/rounding.h"

using namespace engine;

namespace {

// Rounding follows the decimal digits, not the binary value: 0.35f is stored slightly below 0.35,
// yet gives "0.4". Rounding comes before grouping, so 999.5 gains a separator, and a negative
// number that rounds to zero loses its minus sign.
TEST(NumberText, RoundsNumbersAsTheyReadAndHalvesAwayFromZero) {
  struct {
    std::string text, expected;
  } cases[] = {
      {FixedText(2.5, 0), "3"},
      {FixedText(-2.5, 0), "-3"},
      {FixedText(2.675, 2), "2.68"},
      {FixedText(0.35f, 1), "0.4"},
      {FixedText(9.96, 1), "10.0"},
      {FixedText(-0.4, 0), "0"},
      {FixedText(12, 2), "12.00"},
      {FixedText(10'000'000.f, 0), "10000000"},
      {FixedText(1e-300, 1), "0.0"},
      {GroupedText(999, 0), "999"},
      {GroupedText(-1'234'567, 0), "-1,234,567"},
      {GroupedText(999.5, 0), "1,000"},
      {ShortText(12.5f, 2), "12.5"},
      {ShortText(1.005f, 2), "1.01"},
      {ShortText(100.f, 2), "100"},
      {ShortText(0.1f, 2), "0.1"},
  };
  for (auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(NumberText, FollowsTheStyleOfACountry) {
  NumberStyle french{",", "\u202f"};
  EXPECT_EQ(GroupedText(-1234567.5, 1, french), "-1\u202f234\u202f567,5");
  EXPECT_EQ(ShortText(0.25, 2, french), "0,25");
}

// A finite value beyond the range of int stops at the nearer limit, but both infinities and NaN
// give INT_MIN, so positive infinity does not end at INT_MAX.
TEST(Rounding, TakesHalvesToTheEvenNumberAndStaysAnInt) {
  constexpr double Infinity = std::numeric_limits<double>::infinity();
  struct {
    double value;
    int rounded, truncated;
  } cases[] = {
      {2.5, 2, 2},
      {3.5, 4, 3},
      {-2.5, -2, -2},
      {-0.9, -1, 0},
      {1e20, INT_MAX, INT_MAX},
      {-1e20, INT_MIN, INT_MIN},
      {Infinity, INT_MIN, INT_MIN},
      {-Infinity, INT_MIN, INT_MIN},
      {std::nan(""), INT_MIN, INT_MIN},
  };
  for (auto [value, rounded, truncated] : cases) {
    EXPECT_EQ(RoundHalfEven(value), rounded) << value;
    EXPECT_EQ(Truncated(value), truncated) << value;
  }
}

}  // namespace
