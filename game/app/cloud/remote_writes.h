#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/date_time.h"
#include "engine/object.h"
#include "game/core/engine_types.h"
#include "game/save/bytes.h"

namespace game {

// What becomes of a copy far away.
struct RemoteChange {
  std::optional<Bytes> Data;  // nothing: it is deleted
  engine::Duration PlayTime;
};

// Sends the copies of a name one after the other, so that none overtakes the next. Of those that wait only
// the newest is sent.
class RemoteWrites : public engine::Object {
 public:
  // Does it, and calls back when that is over, however it ended.
  using Send =
      std::function<void(const std::string& name, const RemoteChange&, std::function<void()> onOver)>;
  explicit RemoteWrites(Send send) : _send(std::move(send)) {}

  void Add(const std::string& name, RemoteChange change);

 private:
  Send _send;
  std::map<std::string, std::optional<RemoteChange>> _waiting;  // behind what is sent under their names

  Routine SendAll(std::string name);
};

}  // namespace game
