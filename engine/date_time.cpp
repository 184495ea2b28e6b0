#include "engine/date_time.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "engine/errors.h"

namespace engine {

namespace {
using std::chrono::sys_days;
using std::chrono::year_month_day;

const sys_days FirstDay = std::chrono::year(1) / 1 / 1;

int64_t TicksOfDay(const year_month_day& date) {
  return (sys_days(date) - FirstDay).count() * Duration::PerDay;
}
}  // namespace

DateTime::DateTime(int64_t ticks) : _ticks(ticks) {
  if (ticks < 0 || ticks > MaxTicks) throw ArgumentOutOfRange("ticks", ticks);
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
  year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  bool isReal = year >= 1 && year <= 9999 && date.ok() && hour >= 0 && hour < 24 && minute >= 0 &&
                minute < 60 && second >= 0 && second < 60;
  if (!isReal)
    throw ArgumentOutOfRange("date",
                             fmt::format("{}-{}-{} {}:{}:{}", year, month, day, hour, minute, second));
  _ticks = TicksOfDay(date) + hour * Duration::PerHour + minute * Duration::PerMinute +
           second * Duration::PerSecond;
}

DateTime DateTime::Clamped(int64_t ticks) { return DateTime(std::clamp<int64_t>(ticks, 0, MaxTicks)); }

DateTime DateTime::Parse(std::string_view text) {
  std::string_view form = "0000-00-00 00:00";
  auto fits = [](char c, char expected) { return expected == '0' ? c >= '0' && c <= '9' : c == expected; };
  if (text.size() != form.size() || !std::equal(text.begin(), text.end(), form.begin(), fits))
    throw ArgumentInvalid(fmt::format("'{}' is not a date of the form yyyy-MM-dd HH:mm", text));
  auto number = [&](size_t from, size_t count) { return std::stoi(std::string(text.substr(from, count))); };
  return DateTime(number(0, 4), number(5, 2), number(8, 2), number(11, 2), number(14, 2));
}

std::string DateTime::ToString() const {
  auto [year, month, day] = Parts();
  return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}", year, month, day, Hour(), Minute());
}

DateTime::Calendar DateTime::Parts() const {
  year_month_day date(FirstDay + std::chrono::days(_ticks / Duration::PerDay));
  return {int(date.year()), int(unsigned(date.month())), int(unsigned(date.day()))};
}

DateTime DateTime::Date() const { return DateTime(_ticks - _ticks % Duration::PerDay); }

DateTime DateTime::AddMonths(int months) const {
  auto [year, month, day] = Parts();
  auto date = year_month_day(std::chrono::year(year) / month / day) + std::chrono::months(months);
  if (!date.ok()) date = date.year() / date.month() / std::chrono::last;
  return DateTime(TicksOfDay(date) + _ticks % Duration::PerDay);
}

DateTime operator+(DateTime time, Duration length) {
  int64_t ticks;
  if (__builtin_add_overflow(time._ticks, length.Ticks, &ticks))
    throw ArgumentOutOfRange("length", length.Ticks);
  return DateTime(ticks);
}

}  // namespace engine
