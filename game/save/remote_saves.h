#pragma once

#include <functional>
#include <string>

#include "engine/date_time.h"
#include "engine/routine.h"
#include "game/save/bytes.h"

namespace game {

// The copy of a save that lies in the cloud. Whoever got no answer knows nothing, and must not write over
// what may be there.
struct RemoteSaveFile {
  enum class Presence { Unknown, Absent, Present };
  Presence State = Presence::Unknown;
  Bytes Data{};
  engine::Duration PlayTime{};
  bool IsValid() const { return State == Presence::Present && !Data.empty() && PlayTime.Ticks > 0; }
};

// Where the copies are, once the player is signed in.
class IRemoteSaves {
 public:
  virtual ~IRemoteSaves() = default;
  virtual bool IsSignedIn() const = 0;
  virtual engine::Routine RefreshAuthenticationIfNeeded() = 0;  // of an account, which may have run out
  virtual void Load(const std::string& name,
                    std::function<void(RemoteSaveFile)> onLoaded) = 0;  // may answer late
  virtual void Store(const std::string& name, Bytes data, engine::Duration playTime) = 0;
  virtual void Delete(const std::string& name) = 0;
};

}  // namespace game
