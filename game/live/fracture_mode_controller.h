#pragma once

#include "engine/event.h"

namespace game {

class RunSpecificConfig;

// Runs beyond the story, each deeper than the last.
class FractureModeController : public engine::Object {
 public:
  virtual int IndexOfLevel(const RunSpecificConfig& run) const = 0;  // 0 when none is such a run
};

}  // namespace game
