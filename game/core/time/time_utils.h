#pragma once

#include <string>

#include "engine/date_time.h"

// The days and weeks of the game, on the player's own clock. A day begins at 04:00, a week on Wednesday.
namespace game::TimeUtils {

using engine::DateTime;
using engine::Duration;

constexpr int DailyResetHour = 4;
constexpr engine::DayOfWeek WeeklyResetDay = engine::DayOfWeek::Wednesday;

// For times that have to stay comparable when the player travels.
DateTime UtcNow();

DateTime AdjustedDate(DateTime time);  // midnight of the calendar day that the game's day is named after
bool AreInSameDailyPeriod(DateTime first, DateTime second);

// A clock may be wrong. What is asked below depends on the days that this device has shown and that its save
// knows from elsewhere.
void NoteToday();
void NoteDayOfSave(DateTime time);

// For what must still hold when a clock that is behind is put right, such as the day of a purchase. While the
// clock shows a date that isn't believed yet, this is the latest day that was.
DateTime BelievedNow();

// For times that were written down. One that lies days ahead is now: the clock was wrong then, and nobody
// should wait until it has caught up. But it may be wrong now: as long as that isn't clear, nothing changes.
DateTime Corrected(DateTime time);

// Whether a reset has passed since then. One has after a time that lies ahead by more than its period, too.
bool WasBeforeDailyReset(DateTime time);
bool WasBeforeWeeklyReset(DateTime time);

DateTime LastWeeklyReset(DateTime time);  // may be that very moment; the next ones are always later
DateTime NextDailyReset(DateTime time);
DateTime NextWeeklyReset(DateTime time);
Duration TimeToNextDailyReset(DateTime time);
Duration TimeToNextWeeklyReset(DateTime time);

// 1d 2h 3m, in the letters of the player's language; seconds are shown below an hour.
std::string ToStringWithShortIndicators(Duration timeSpan);
// 02:03:04, or 03:04 without hours; days are not shown.
std::string ToStringWithTimerStyle(Duration timeSpan);

}  // namespace game::TimeUtils
