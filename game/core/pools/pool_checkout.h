#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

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

// Until all of them are gone.
template <class T>
Routine AllReturned(PoolCheckouts<T> checkouts) {
  auto isCurrent = [](const PoolCheckout<T>& checkout) { return checkout.IsCurrent(); };
  while (std::ranges::any_of(checkouts, isCurrent)) co_await engine::NextFrame();
}

}  // namespace game
