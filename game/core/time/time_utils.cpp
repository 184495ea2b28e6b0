#include "game/core/time/time_utils.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/clock.h"
#include "engine/settings_store.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/texts/string_extensions.h"

namespace game::TimeUtils {

namespace {
constexpr Duration Morning = Duration::OfHours(DailyResetHour);
constexpr int DaysPerWeek = 7;

// Saves hold the first moment of all for "never", and a week before it is still never.
DateTime Moved(DateTime time, Duration length) { return DateTime::Clamped(time.Ticks() + length.Ticks); }

int DaysIntoWeek(DateTime date) {
  return (int(date.DayOfWeek()) - int(WeeklyResetDay) + DaysPerWeek) % DaysPerWeek;
}

DateTime FirstDayOfWeek(DateTime time) {
  DateTime date = AdjustedDate(time);
  return Moved(date, Duration::OfDays(-DaysIntoWeek(date)));
}

int DayNumber(DateTime time) { return static_cast<int>(AdjustedDate(time).Ticks() / Duration::PerDay); }
int Today() { return DayNumber(engine::GameClock.LocalNow()); }

// The player's days as this device knows them, in its settings.
constexpr auto LatestDay = "latest-day", DoubtedDay = "doubted-day";
int Noted(const char* day) { return engine::SettingsStore::Current().GetInt(day, INT32_MAX); }

const int FirstDayOfTheGame = DayNumber({2024, 1, 1, 12});

// When the clock goes back to an earlier day, it is wrong either now or before. Which one shows only later:
// the date is believed on its second day. The first one that a device shows is as doubtful.
bool IsDateBelieved() {
  int today = Today();
  return today >= FirstDayOfTheGame && (today >= Noted(LatestDay) || today > Noted(DoubtedDay));
}

// By more than these days, because the clock was wrong when the time was written down.
bool LiesAhead(DateTime time, int days = 0) { return DayNumber(time) > Today() + days && IsDateBelieved(); }
}  // namespace

void NoteToday() {
  auto& store = engine::SettingsStore::Current();
  int today = Today();
  if (IsDateBelieved()) {
    if (today != Noted(LatestDay)) store.Set(LatestDay, today);
    if (store.Has(DoubtedDay)) store.Delete(DoubtedDay);
  } else if (today >= FirstDayOfTheGame && today < Noted(DoubtedDay)) {
    store.Set(DoubtedDay, today);
  }
}

void NoteDayOfSave(DateTime time) {
  auto& store = engine::SettingsStore::Current();
  int day = DayNumber(time);
  if (!IsDateBelieved() && day > std::max(Today(), store.GetInt(LatestDay))) store.Set(LatestDay, day);
}

DateTime UtcNow() {
  // In whole minutes, because the two are read one after the other.
  auto ahead = engine::Clock::DeviceNow() - engine::Clock::DeviceUtcNow();
  return Moved(engine::GameClock.LocalNow(), Duration::OfMinutes(-std::round(ahead.TotalMinutes())));
}

DateTime AdjustedDate(DateTime time) { return Moved(time, Duration{} - Morning).Date(); }

bool AreInSameDailyPeriod(DateTime first, DateTime second) {
  return AdjustedDate(first) == AdjustedDate(second);
}

DateTime BelievedNow() {
  int latest = IsDateBelieved() ? 0 : engine::SettingsStore::Current().GetInt(LatestDay);
  return latest ? DateTime::Clamped(latest * Duration::PerDay).AddDays(0.5) : engine::GameClock.LocalNow();
}

DateTime Corrected(DateTime time) { return LiesAhead(time) ? engine::GameClock.LocalNow() : time; }

bool WasBeforeDailyReset(DateTime time) {
  return AdjustedDate(time) < AdjustedDate(engine::GameClock.LocalNow()) || LiesAhead(time);
}

bool WasBeforeWeeklyReset(DateTime time) {
  return FirstDayOfWeek(time) < FirstDayOfWeek(engine::GameClock.LocalNow()) || LiesAhead(time, DaysPerWeek);
}

DateTime LastWeeklyReset(DateTime time) { return Moved(FirstDayOfWeek(time), Morning); }

DateTime NextDailyReset(DateTime time) { return Moved(AdjustedDate(time), Duration::OfDays(1) + Morning); }

DateTime NextWeeklyReset(DateTime time) {
  DateTime date = AdjustedDate(time);
  return Moved(date, Duration::OfDays(DaysPerWeek - DaysIntoWeek(date)) + Morning);
}

Duration TimeToNextDailyReset(DateTime time) { return NextDailyReset(time) - time; }

Duration TimeToNextWeeklyReset(DateTime time) { return NextWeeklyReset(time) - time; }

std::string ToStringWithShortIndicators(Duration timeSpan) {
  auto unit = [](TimeIndicatorType type) {
    return LowerCased(Managers::Localization->GetTimeIndicatorLocalizedName(type));
  };
  if (timeSpan.TotalSeconds() < 1) return "0" + unit(TimeIndicatorType::SecondsShort);
  std::string text;
  auto append = [&](int amount, TimeIndicatorType type) {
    text += (text.empty() ? "" : " ") + std::to_string(amount) + unit(type);
  };
  if (timeSpan.Days() > 0) append(timeSpan.Days(), TimeIndicatorType::DaysShort);
  if (timeSpan.Hours() > 0) append(timeSpan.Hours(), TimeIndicatorType::HoursShort);
  if (timeSpan.Minutes() > 0) append(timeSpan.Minutes(), TimeIndicatorType::MinutesShort);
  if (timeSpan.TotalHours() < 1) append(timeSpan.Seconds(), TimeIndicatorType::SecondsShort);
  return text;
}

std::string ToStringWithTimerStyle(Duration timeSpan) {
  std::string hours = timeSpan.Hours() > 0 ? fmt::format("{:02}:", timeSpan.Hours()) : "";
  return hours + fmt::format("{:02}:{:02}", timeSpan.Minutes(), timeSpan.Seconds());
}

}  // namespace game::TimeUtils
