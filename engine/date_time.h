#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

// A length of time in steps of 100 ns.
struct Duration {
  static constexpr int64_t PerSecond = 10'000'000, PerMinute = 60 * PerSecond, PerHour = 60 * PerMinute,
                           PerDay = 24 * PerHour;
  int64_t Ticks = 0;

  static constexpr Duration OfSeconds(double seconds) { return {static_cast<int64_t>(seconds * PerSecond)}; }
  static constexpr Duration OfMinutes(double minutes) { return {static_cast<int64_t>(minutes * PerMinute)}; }
  static constexpr Duration OfHours(double hours) { return {static_cast<int64_t>(hours * PerHour)}; }
  static constexpr Duration OfDays(double days) { return {static_cast<int64_t>(days * PerDay)}; }

  // The parts that a clock shows; the totals count the whole length in one unit.
  int Days() const { return static_cast<int>(Ticks / PerDay); }
  int Hours() const { return static_cast<int>(Ticks / PerHour % 24); }
  int Minutes() const { return static_cast<int>(Ticks / PerMinute % 60); }
  int Seconds() const { return static_cast<int>(Ticks / PerSecond % 60); }
  double TotalDays() const { return static_cast<double>(Ticks) / PerDay; }
  double TotalHours() const { return static_cast<double>(Ticks) / PerHour; }
  double TotalMinutes() const { return static_cast<double>(Ticks) / PerMinute; }
  double TotalSeconds() const { return static_cast<double>(Ticks) / PerSecond; }

  auto operator<=>(const Duration&) const = default;
  friend Duration operator+(Duration a, Duration b) { return {a.Ticks + b.Ticks}; }
  friend Duration operator-(Duration a, Duration b) { return {a.Ticks - b.Ticks}; }
};

enum class DayOfWeek { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

// What the wall clock shows, in steps of 100 ns since the first day of year 1. It knows no time zones and no
// daylight saving: a game day is a day on the player's own clock.
class DateTime {
 public:
  static constexpr int64_t MaxTicks = 3'155'378'975'999'999'999;  // the last moment of year 9999

  constexpr DateTime() = default;
  explicit DateTime(int64_t ticks);  // out of range is an error; see Clamped for times that come from a file
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);
  static DateTime Clamped(int64_t ticks);

  // "2024-05-08 04:00", exactly; another form is an error.
  static DateTime Parse(std::string_view text);
  std::string ToString() const;  // in the same form

  int64_t Ticks() const { return _ticks; }
  int Year() const { return Parts().year; }
  int Month() const { return Parts().month; }
  int Day() const { return Parts().day; }
  int Hour() const { return static_cast<int>(_ticks / Duration::PerHour % 24); }
  int Minute() const { return static_cast<int>(_ticks / Duration::PerMinute % 60); }
  int Second() const { return static_cast<int>(_ticks / Duration::PerSecond % 60); }
  engine::DayOfWeek DayOfWeek() const { return engine::DayOfWeek((_ticks / Duration::PerDay + 1) % 7); }
  DateTime Date() const;  // midnight of the same day

  DateTime AddDays(double days) const { return *this + Duration::OfDays(days); }
  DateTime AddMonths(int months) const;  // the 31st becomes the last day of a shorter month

  auto operator<=>(const DateTime&) const = default;
  friend DateTime operator+(DateTime time, Duration length);
  friend DateTime operator-(DateTime time, Duration length) { return time + Duration{-length.Ticks}; }
  friend Duration operator-(DateTime a, DateTime b) { return {a._ticks - b._ticks}; }

 private:
  int64_t _ticks = 0;
  struct Calendar {
    int year, month, day;
  };
  Calendar Parts() const;
};

}  // namespace engine
