#include "game/app/cloud/remote_writes.h"

#include <memory>
#include <utility>

#include "game/core/time/coroutine_utils.h"

namespace game {

using namespace engine;

namespace {
constexpr double LongestWait = 60;  // real seconds. Whoever doesn't answer must not end saving for good
}

void RemoteWrites::Add(const std::string& name, RemoteChange change) {
  auto [waiting, isFirst] = _waiting.try_emplace(name);
  waiting->second = std::move(change);
  auto* runner = CoroutineUtils::Instance();  // none while the game ends
  if (isFirst && runner) runner->StartRoutine(SendAll(name));
}

Routine RemoteWrites::SendAll(std::string name) {
  while (auto next = std::exchange(_waiting[name], std::nullopt)) {
    auto isOver = std::make_shared<bool>(false);
    _send(name, *next, [isOver] { *isOver = true; });
    co_await UntilOrRealSeconds([isOver] { return *isOver; }, LongestWait);
  }
  _waiting.erase(name);
}

}  // namespace game
