#pragma once

namespace game {

// Keeps the player's progress.
class SaveManager {
 public:
  virtual ~SaveManager() = default;

  virtual void SyncProgressionData() = 0;  // with the copy in the cloud
  virtual void SaveCurrentProgressionInLocal() = 0;
  // Of the run that goes on: what has to be right if the game ends in this moment.
  virtual void UpdatePlayerAttributesAndTimerAndReviveInOnGoingRunState() = 0;
};

// Where nothing is kept, nothing is lost.
void SaveCurrentProgression();

}  // namespace game
