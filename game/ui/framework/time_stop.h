#pragma once

#include <utility>

#include "game/core/managers.h"
#include "game/core/time/time_scale_manager.h"

namespace game {

// One wish of a screen that game time stands still. Whoever goes gives it back.
class TimeStop {
 public:
  TimeStop() = default;
  TimeStop(const TimeStop&) = delete;
  TimeStop& operator=(const TimeStop&) = delete;
  ~TimeStop() { Set(false); }

  void Set(bool isStopped) {
    if (isStopped == static_cast<bool>(_time)) return;
    constexpr int Priority = 10;
    if (!isStopped)
      std::exchange(_time, nullptr)->RemoveTimeScaleModification(_id);
    else if ((_time = Managers::TimeScale))
      _id = _time->AddTimeScaleModification(Priority, 0);
  }

 private:
  Ref<TimeScaleManager> _time;  // while it is stopped there
  int _id = 0;
};

}  // namespace game
