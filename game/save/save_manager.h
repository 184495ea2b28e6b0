#pragma once

namespace game {

// Keeps the player's progress.
class SaveManager {
 public:
  virtual ~SaveManager() = default;

  virtual void SaveCurrentProgressionInLocal() = 0;
  virtual void SyncProgressionData() = 0;  // with the copy in the cloud
};

}  // namespace game
