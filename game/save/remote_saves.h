#pragma once

#include <functional>
#include <string>

#include "engine/date_time.h"
#include "game/save/bytes.h"

namespace game {

// The copy of a save that lies in the cloud. Whoever didn't get an answer knows nothing, and must not write
// over what may be there.
struct RemoteSaveFile {
  enum class State { Unknown, Absent, Present };
  game::RemoteSaveFile::State State = State::Unknown;
  Bytes Data{};
  engine::Duration PlayTime{};
  bool IsValid() const { return State == State::Present && !Data.empty() && PlayTime.Ticks > 0; }
};

// Where the copies are, once the player is signed in. Answers come later than the call.
class IRemoteSaves {
 public:
  virtual ~IRemoteSaves() = default;
  virtual bool IsSignedIn() const = 0;
  virtual void Load(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) = 0;
  virtual void Store(const std::string& name, Bytes data, engine::Duration playTime) = 0;  // both or neither
  virtual void Delete(const std::string& name) = 0;
};

}  // namespace game
