#pragma once

#include "game/save/remote_saves.h"

namespace game {

// The copies of this phone's player, whoever keeps them.
class CloudSaves : public IRemoteSaves {
 public:
  bool IsSignedIn() const override;
  engine::Routine RefreshAuthenticationIfNeeded() override;
  void Load(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) override;
  void Store(const std::string& name, Bytes data, engine::Duration playTime) override;
  void Delete(const std::string& name) override;
};

}  // namespace game
