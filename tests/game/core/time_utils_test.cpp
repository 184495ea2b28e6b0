#include "game/core/time/time_utils.h"

#include <gtest/gtest.h>

#include "tests/game/core/test_date.h"

using namespace game::TimeUtils;

namespace {

// 2024-05-08 is a Wednesday.
TEST(TimeUtils, DaysAndWeeksBeginAtFour) {
  struct {
    const char *time, *day, *week, *nextDay, *nextWeek;
  } cases[] = {
      {"2024-05-08 03:59", "2024-05-07 00:00", "2024-05-01 04:00", "2024-05-08 04:00", "2024-05-08 04:00"},
      {"2024-05-08 04:00", "2024-05-08 00:00", "2024-05-08 04:00", "2024-05-09 04:00", "2024-05-15 04:00"},
      {"2024-05-12 02:00", "2024-05-11 00:00", "2024-05-08 04:00", "2024-05-12 04:00", "2024-05-15 04:00"},
      {"2024-03-01 01:30", "2024-02-29 00:00", "2024-02-28 04:00", "2024-03-01 04:00", "2024-03-06 04:00"},
      {"2023-12-31 23:30", "2023-12-31 00:00", "2023-12-27 04:00", "2024-01-01 04:00", "2024-01-03 04:00"},
      {"0001-01-01 00:00", "0001-01-01 00:00", "0001-01-01 04:00", "0001-01-02 04:00", "0001-01-03 04:00"},
  };
  for (auto& [text, day, week, nextDay, nextWeek] : cases) {
    DateTime time = DateTime::Parse(text);
    EXPECT_EQ(AdjustedDate(time).ToString(), day) << text;
    EXPECT_EQ(LastWeeklyReset(time).ToString(), week) << text;
    EXPECT_EQ(NextDailyReset(time).ToString(), nextDay) << text;
    EXPECT_EQ(NextWeeklyReset(time).ToString(), nextWeek) << text;
    EXPECT_EQ(time + TimeToNextDailyReset(time), NextDailyReset(time));
    EXPECT_EQ(time + TimeToNextWeeklyReset(time), NextWeeklyReset(time));
  }
  EXPECT_TRUE(AreInSameDailyPeriod(DateTime(2024, 5, 8, 3), DateTime(2024, 5, 7, 23)));
  EXPECT_FALSE(AreInSameDailyPeriod(DateTime(2024, 5, 8, 3, 59), DateTime(2024, 5, 8, 4)));
  EXPECT_NO_THROW(NextWeeklyReset(DateTime(DateTime::MaxTicks)));
}

TEST(TimeUtils, KnowsWhetherAResetHasPassed) {
  game::TestDate date;
  struct {
    const char *time, *now;
    bool daily, weekly;
  } cases[] = {
      {"2024-05-08 03:00", "2024-05-08 03:59", false, false},
      {"2024-05-08 03:59", "2024-05-08 04:00", true, true},
      {"2024-05-08 04:00", "2024-05-09 03:59", false, false},
      {"2024-05-08 04:00", "2024-05-15 03:59", true, false},
      {"0001-01-01 00:00", "2024-05-08 03:59", true, true},
      {"2024-05-15 12:00", "2024-05-08 12:00", false, false},
      {"2025-05-08 12:00", "2024-05-08 12:00", true, true},   // the clock was wrong
      {"2024-05-08 12:00", "1970-01-01 12:00", false, false}  // it is wrong
  };
  for (auto& [time, nowText, daily, weekly] : cases) {
    date.now = DateTime::Parse(nowText);
    EXPECT_EQ(WasBeforeDailyReset(DateTime::Parse(time)), daily) << time;
    EXPECT_EQ(WasBeforeWeeklyReset(DateTime::Parse(time)), weekly) << time;
  }
}

TEST(TimeUtils, ShowsTimersWithoutDays) {
  EXPECT_EQ(ToStringWithTimerStyle(Duration::OfSeconds(59)), "00:59");
  EXPECT_EQ(ToStringWithTimerStyle(Duration::OfDays(1) + Duration::OfSeconds(2 * 3600 + 3 * 60 + 4)),
            "02:03:04");
}

}  // namespace
