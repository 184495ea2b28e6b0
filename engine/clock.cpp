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
}  // namespace

DateTime Clock::DeviceUtcNow() { return FromUnix(UnixTicks()); }

DateTime Clock::DeviceNow() {
  int64_t ticks = UnixTicks();
  std::time_t seconds = ticks / Duration::PerSecond;
  std::tm local{};
  localtime_r(&seconds, &local);
  return FromUnix(ticks + local.tm_gmtoff * Duration::PerSecond);
}

}  // namespace engine
