#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/log.h"
#include "game/core/engine_types.h"

namespace game {

// One use of something that comes from a pool. Once it is back there, it belongs to somebody else.
template <class T>
struct PoolCheckout {
  PoolCheckout(T& entity) : Entity(&entity), Version(entity.PoolCheckoutVersion()) {}

  Ref<T> Entity;
  uint32_t Version;
  bool IsCurrent() const { return Entity && Entity->IsCurrentCheckout(Version); }
};

template <class T>
using PoolCheckouts = std::vector<PoolCheckout<T>>;

// Until all of them are gone. One that never ends holds nobody for ever: after a while its name is logged,
// and whoever waited goes on.
template <class T>
Routine AllReturned(PoolCheckouts<T> checkouts, std::string whoWaits) {
  constexpr double Patience = 10;
  auto isCurrent = [](const PoolCheckout<T>& checkout) { return checkout.IsCurrent(); };
  double start = engine::GameClock.now;
  while (std::ranges::any_of(checkouts, isCurrent)) {
    if (engine::GameClock.now - start > Patience) {
      auto left = std::ranges::find_if(checkouts, isCurrent);
      engine::Log::Error(whoWaits + " waits no longer for " + left->Entity->Name());
      co_return;
    }
    co_await engine::NextFrame();
  }
}

}  // namespace game
