#include "engine/clock.h"

#include <chrono>
#include <ctime>

namespace engine {

namespace {
constexpr int64_t UnixEpochTicks = 621'355'968'000'000'000;

DateTime FromUnix(int64_t ticks) { return DateTime::Clamped(UnixEpochTicks + ticks); }

int64_t UnixTicks() {
  auto now = std::chrono::system_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100;
}

// Looked up once in a quarter of an hour, where alone it can change: each draw of the dice reads the clock.
int64_t SecondsAheadOfUtc(std::time_t now) {
  thread_local std::time_t knownQuarter = -1;
  thread_local int64_t known = 0;
  if (std::time_t quarter = now / 900; quarter != knownQuarter) {
    std::tm local{};
    localtime_r(&now, &local);
    known = local.tm_gmtoff;
    knownQuarter = quarter;
  }
  return known;
}
}  // namespace

DateTime Clock::DeviceUtcNow() { return FromUnix(UnixTicks()); }

DateTime Clock::DeviceNow() {
  int64_t ticks = UnixTicks();
  return FromUnix(ticks + SecondsAheadOfUtc(ticks / Duration::PerSecond) * Duration::PerSecond);
}

}  // namespace engine
