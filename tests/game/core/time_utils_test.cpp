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

struct PlayersClock : testing::Test, game::TestDate {};

TEST_F(PlayersClock, KnowsWhetherAResetHasPassed) {
  struct {
    const char *time, *now;
    bool daily, weekly;
  } cases[] = {{"2024-05-08 03:00", "2024-05-08 03:59", false, false},
               {"2024-05-08 03:59", "2024-05-08 04:00", true, true},
               {"2024-05-08 04:00", "2024-05-09 03:59", false, false},
               {"2024-05-08 04:00", "2024-05-15 03:59", true, false},
               {"0001-01-01 00:00", "2024-05-08 03:59", true, true},
               {"2024-05-15 12:00", "2024-05-08 12:00", false, false}};
  for (auto& [time, nowText, daily, weekly] : cases) {
    now = DateTime::Parse(nowText);
    EXPECT_EQ(WasBeforeDailyReset(DateTime::Parse(time)), daily) << time;
    EXPECT_EQ(WasBeforeWeeklyReset(DateTime::Parse(time)), weekly) << time;
  }
}

// Either it is wrong now, or it was before.
TEST_F(PlayersClock, IsBelievedOnTheSecondDayAfterItWentBack) {
  struct {
    const char *start, *bought, *board;  // the days that count for a purchase and for the board of the day
  } starts[] = {{"2026-12-22 12:00", "2026-12-22", "2026-12-22"},
                {"2026-12-23 12:00", "2026-12-23", "2026-12-23"},
                {"2026-12-22 12:00", "2026-12-23", "2026-12-23"},  // over the date line
                {"2026-12-23 12:00", "2026-12-23", "2026-12-23"},
                {"2025-03-01 12:00", "2026-12-23", "2026-12-23"},  // an empty battery
                {"2025-03-01 23:00", "2026-12-23", "2026-12-23"},
                {"2025-02-01 12:00", "2026-12-23", "2026-12-23"},
                {"2026-12-24 12:00", "2026-12-24", "2026-12-24"},
                {"2025-03-02 12:00", "2026-12-24", "2026-12-24"},  // once more
                {"1970-01-01 12:00", "2026-12-24", "2026-12-24"},
                {"1970-01-03 12:00", "2026-12-24", "2026-12-24"},
                {"2027-12-24 12:00", "2027-12-24", "2027-12-24"},  // a year ahead
                {"2026-12-25 12:00", "2027-12-24", "2027-12-24"},
                {"2026-12-26 12:00", "2026-12-26", "2026-12-26"},
                {"2026-12-27 12:00", "2026-12-27", "2026-12-27"}};
  DateTime board;
  for (const auto& [start, bought, boardDay] : starts) {
    now = DateTime::Parse(start);
    NoteToday();
    if (WasBeforeDailyReset(board)) board = now;
    EXPECT_EQ(Corrected(board), board) << start;
    EXPECT_EQ(board.ToString().substr(0, 10), boardDay) << start;
    EXPECT_EQ(BelievedNow().ToString().substr(0, 10), bought) << start;
  }
}

TEST_F(PlayersClock, IsDoubtedOnANewDeviceWhenTheSaveKnowsALaterDay) {
  now = {2025, 3, 1, 12};
  NoteToday();
  NoteDayOfSave({2026, 12, 23, 12});
  EXPECT_EQ(BelievedNow().ToString().substr(0, 10), "2026-12-23");
}

TEST(TimeUtils, ShowsTimersWithoutDays) {
  EXPECT_EQ(ToStringWithTimerStyle(Duration::OfSeconds(59)), "00:59");
  EXPECT_EQ(ToStringWithTimerStyle(Duration::OfDays(1) + Duration::OfSeconds(2 * 3600 + 3 * 60 + 4)),
            "02:03:04");
}

}  // namespace
