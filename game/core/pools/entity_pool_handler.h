#pragma once

#include <fmt/format.h>

#include <vector>

#include "engine/errors.h"
#include "game/core/pools/pooled_entities_manager.h"

namespace game {

// A pool as its owner uses it: it gives the component that the owner works with.
template <class T>
class EntityPoolHandler {
 public:
  using Initializer = engine::FunctionRef<T&>;  // runs on the inactive object

  EntityPoolHandler() = default;
  EntityPoolHandler(engine::Ref<PooledEntitiesManager> manager, PooledEntitiesManager::PoolPtr pool)
      : _manager(manager), _pool(std::move(pool)) {}

  bool IsRegistered() const { return _manager && _manager->IsPoolRegistered(_pool); }

  T& Checkout(Initializer initializer = {}, bool isProtected = false) {
    return CheckoutAt(nullptr, initializer, isProtected);
  }
  T& Checkout(engine::SceneObject& parent, engine::Vec2 worldPosition, Initializer initializer = {},
              bool isProtected = false) {
    PooledEntities::Placement placement{parent, worldPosition};
    return CheckoutAt(&placement, initializer, isProtected);
  }
  T* TryCheckout(bool isProtected = false, Initializer initializer = {}) {  // null when there is none
    auto initialize = [&](engine::SceneObject& object) { initializer(GetRequiredComponent(object)); };
    auto* object = _manager->TryCheckoutEntity(_pool, initialize, isProtected);
    return object ? &GetRequiredComponent(*object) : nullptr;
  }

  // All of them or none.
  std::vector<engine::Ref<T>> Checkout(int amount) {
    _manager->ValidateBulkCheckout(_pool, amount);
    std::vector<engine::Ref<T>> entities;
    try {
      while (static_cast<int>(entities.size()) < amount) entities.push_back(&Checkout());
    } catch (...) {
      for (auto& entity : entities) Release(entity);
      throw;
    }
    return entities;
  }

  void RegisterEntity(const engine::Ref<T>& entity) { _manager->RegisterEntity(_pool, entity); }
  void Release(const engine::Ref<T>& entity) { _manager->ReleaseEntity(entity); }

 private:
  engine::Ref<PooledEntitiesManager> _manager;
  PooledEntitiesManager::PoolPtr _pool;

  T& CheckoutAt(const PooledEntities::Placement* placement, Initializer initializer, bool isProtected) {
    auto initialize = [&](engine::SceneObject& object) { initializer(GetRequiredComponent(object)); };
    return GetRequiredComponent(_manager->CheckoutEntity(_pool, initialize, isProtected, placement));
  }

  static T& GetRequiredComponent(engine::SceneObject& object) {
    if (auto* component = object.Find<T>()) return *component;
    throw engine::OperationInvalid(
        fmt::format("Pooled entity '{}' does not have the expected root component {}.", object.Name,
                    engine::ReadableName(typeid(T))));
  }
};

}  // namespace game
