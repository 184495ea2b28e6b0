#pragma once

#include "game/core/managers.h"
#include "game/core/time/time_scale_manager.h"

namespace game {

// One wish of a screen that game time stands still.
class TimeStop {
 public:
  void Set(bool isStopped) {
    if (isStopped == (_id >= 0) || !Managers::TimeScale) return;
    constexpr int Priority = 10;
    if (isStopped) {
      _id = Managers::TimeScale->AddTimeScaleModification(Priority, 0);
    } else {
      Managers::TimeScale->RemoveTimeScaleModification(_id);
      _id = -1;
    }
  }

 private:
  int _id = -1;
};

}  // namespace game
