#pragma once

namespace game {

class RunComponentsConfig;

// What developers needn't play for.
class CheatManager {
 public:
  virtual ~CheatManager() = default;
  virtual void SimulateFailedRun(const RunComponentsConfig& runComponents, int corruptionLevel,
                                 int completionPercentage) = 0;
  virtual void SimulateCompletedRun(const RunComponentsConfig& runComponents, int corruptionLevel) = 0;
};

}  // namespace game
