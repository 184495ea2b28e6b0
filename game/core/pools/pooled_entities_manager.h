#pragma once

#include <memory>
#include <set>
#include <string>

#include "engine/ordered_map.h"
#include "game/core/pools/pooled_entities.h"

namespace game {

template <class T>
class EntityPoolHandler;

// Owns one pool for each template that short-lived objects are made from: projectiles, areas, statuses,
// effects, texts, loot. A handle to a pool works until the pool's clear condition comes true.
class PooledEntitiesManager : public engine::Component {
 public:
  AUTHORED(engine::Component, aoe, projectile, status, statusParticleFx)
  using Reference = engine::AssetRef<engine::SceneObject>;
  using Initializer = PooledEntities::Initializer;
  using PoolPtr = std::shared_ptr<PooledEntities>;

  PoolPtr RegisterPool(const PooledEntityConfig& config);  // the settings count for a new pool only
  template <class T>
  EntityPoolHandler<T> RegisterPoolHandle(const PooledEntityConfig& config) {
    return {this, RegisterPool(config)};
  }
  bool IsPoolRegistered(const PoolPtr& pool) const;

  // The initializer runs on the inactive object.
  engine::SceneObject& CheckoutAoe(const Reference& reference, Initializer initializer = {});
  engine::SceneObject& CheckoutProjectile(const Reference& reference, Initializer initializer = {});
  engine::SceneObject& CheckoutStatus(const Reference& reference, Initializer initializer = {});
  engine::SceneObject& CheckoutStatusParticleFx(const Reference& reference, engine::SceneObject& parent,
                                                Initializer initializer = {});

  // A full pool takes back what was checked out longest ago, unless that is protected.
  engine::SceneObject& CheckoutEntity(const PoolPtr& pool, Initializer initializer = {},
                                      bool isProtected = false,
                                      const PooledEntities::Placement* placement = nullptr);
  engine::SceneObject* TryCheckoutEntity(const PoolPtr& pool, Initializer initializer = {},
                                         bool isProtected = false);  // null when there is none
  void ValidateBulkCheckout(const PoolPtr& pool, int amount) const;

  void RegisterEntity(const PoolPtr& pool, const engine::Ref<GenericPooledEntity>& entity);
  void ReleaseEntity(const engine::Ref<GenericPooledEntity>& entity);

  void ClearEntities(const Reference& reference);  // the pool stays registered
  void ClearAllEntities();
  void OnBiomeLoaded();

  void OnCreated() override;
  void OnStarted() override;
  void OnUpdate() override;

 private:
  PoolSettings aoe{PooledEntityClearCondition::OnBiomeLoaded};
  PoolSettings projectile{PooledEntityClearCondition::OnBiomeLoaded};
  PoolSettings status{PooledEntityClearCondition::OnBiomeLoaded};
  PoolSettings statusParticleFx{PooledEntityClearCondition::OnBiomeLoaded};

  // Shared, because a pool that is in use may be retired meanwhile.
  engine::OrderedMap<std::string, PoolPtr> _pooledEntitiesById;
  std::set<std::pair<std::string, engine::ObjectId>> _reportedContractWarnings;

  PoolPtr PoolOf(const Reference& reference, const PoolSettings& settings);
  void EnsurePoolRegistered(const PoolPtr& pool) const;
  void RetirePools(PooledEntityClearCondition condition);
  void OnSceneLoaded(const std::string& scene);
  void OnSceneUnloaded(const std::string& scene);
  void WarnOnce(const std::string& key, const engine::Component* entity, const std::string& text);
};

}  // namespace game
