#include "game/core/pools/pooled_entities_manager.h"

#include <fmt/format.h>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GenericPooledEntity);
REGISTER_TYPE(PooledEntitiesManager);

bool GenericPooledEntity::IsCheckedOut() const { return _entry && _entry->IsOut(); }

bool GenericPooledEntity::ReleaseToPool() {
  if (!IsCheckedOut() || !Managers::PooledEntities) return false;
  Managers::PooledEntities->ReleaseEntity(this);
  return true;
}

namespace {
// Later, because an object that is being switched off can't move back to its pool yet.
Routine ReleaseIfStillOff(Ref<GenericPooledEntity> entity) {
  co_await NextFrame();
  if (entity && !entity->Owner().IsActive()) entity->ReleaseToPool();
}
}  // namespace

void GenericPooledEntity::ReleaseIfSwitchedOff() {
  bool canRelease = Managers::PooledEntities->Owner().IsActive();
  if (canRelease && IsCheckedOut() && !Owner().IsActive())
    Managers::PooledEntities->StartRoutine(ReleaseIfStillOff(this));
}

void PooledEntitiesManager::OnCreated() { Managers::PooledEntities = this; }

void PooledEntitiesManager::OnStarted() {
  if (!Managers::SceneLoad) return;
  Managers::SceneLoad->SceneLoadedCallbacks += {this, &PooledEntitiesManager::OnSceneLoaded};
  Managers::SceneLoad->SceneUnloadedCallbacks += {this, &PooledEntitiesManager::OnSceneUnloaded};
}

void PooledEntitiesManager::OnUpdate() {
  for (auto& [id, pool] : _pooledEntitiesById)
    Guarded(this, "filling a pool", [&] { PoolPtr(pool)->CleanUpPool(); });
}

PooledEntitiesManager::PoolPtr PooledEntitiesManager::PoolOf(const Reference& reference,
                                                             const PoolSettings& settings) {
  if (auto* pool = _pooledEntitiesById.Find(reference.Key())) return *pool;
  if (!reference.HasKey())
    throw ArgumentInvalid("Reference: a valid asset reference is required to register an entity pool.");
  return _pooledEntitiesById.Set(reference.Key(),
                                 std::make_shared<PooledEntities>(reference, settings, Owner()));
}

PooledEntitiesManager::PoolPtr PooledEntitiesManager::RegisterPool(const PooledEntityConfig& config) {
  return PoolOf(config.reference, config);
}

bool PooledEntitiesManager::IsPoolRegistered(const PoolPtr& pool) const {
  if (!pool || pool->IsRetired()) return false;
  auto* registered = _pooledEntitiesById.Find(pool->AssetGuid());
  return registered && *registered == pool;
}

void PooledEntitiesManager::EnsurePoolRegistered(const PoolPtr& pool) const {
  if (!IsPoolRegistered(pool))
    throw OperationInvalid(
        "This entity pool handle is no longer registered. Call RegisterPool again before checkout or "
        "registration.");
}

SceneObject& PooledEntitiesManager::CheckoutAoe(const Reference& reference, Initializer initializer) {
  return CheckoutEntity(PoolOf(reference, aoe), initializer);
}

SceneObject& PooledEntitiesManager::CheckoutProjectile(const Reference& reference, Initializer initializer) {
  return CheckoutEntity(PoolOf(reference, projectile), initializer);
}

SceneObject& PooledEntitiesManager::CheckoutStatus(const Reference& reference, Initializer initializer) {
  return CheckoutEntity(PoolOf(reference, status), initializer);
}

SceneObject& PooledEntitiesManager::CheckoutStatusParticleFx(const Reference& reference, SceneObject& parent,
                                                             Initializer initializer) {
  PooledEntities::Placement placement{parent, parent.Position()};
  return CheckoutEntity(PoolOf(reference, statusParticleFx), initializer, false, &placement);
}

SceneObject& PooledEntitiesManager::CheckoutEntity(const PoolPtr& pool, Initializer initializer,
                                                   bool isProtected,
                                                   const PooledEntities::Placement* placement) {
  EnsurePoolRegistered(pool);
  if (auto* object = pool->TryCheckoutEntity(initializer, isProtected, placement)) return *object;
  throw OperationInvalid(
      fmt::format("Pool '{}' is at its maximum of {}, but no entity can currently be recycled.",
                  pool->AssetGuid(), pool->MaximumAmount()));
}

SceneObject* PooledEntitiesManager::TryCheckoutEntity(const PoolPtr& pool, Initializer initializer,
                                                      bool isProtected) {
  EnsurePoolRegistered(pool);
  return pool->TryCheckoutEntity(initializer, isProtected);
}

void PooledEntitiesManager::ValidateBulkCheckout(const PoolPtr& pool, int amount) const {
  EnsurePoolRegistered(pool);
  if (amount < 0)
    throw ArgumentOutOfRange("amount", amount, "A pooled entity checkout amount cannot be negative.");
  if (int maximum = pool->MaximumAmount(); maximum != -1 && amount > maximum)
    throw ArgumentOutOfRange(
        "amount", amount,
        fmt::format("Cannot checkout {} entities from a pool with a maximum of {}.", amount, maximum));
}

void PooledEntitiesManager::RegisterEntity(const PoolPtr& pool, const Ref<GenericPooledEntity>& entity) {
  if (!entity) return WarnOnce("register-null", nullptr, "Cannot register a missing pooled entity.");
  EnsurePoolRegistered(pool);
  if (entity->_entry)
    return WarnOnce(
        "register-duplicate", entity.Get(),
        fmt::format("Pooled entity '{}' is already registered. The duplicate registration was ignored.",
                    entity->Name()));
  pool->RegisterEntity(*entity);
}

void PooledEntitiesManager::ReleaseEntity(const Ref<GenericPooledEntity>& entity) {
  if (!entity) return WarnOnce("release-null", nullptr, "Cannot release a missing pooled entity.");
  const auto& name = entity->Name();
  auto entry = entity->_entry;  // lasts as long as its own release
  if (!entry) {
    WarnOnce("release-untracked", entity.Get(),
             fmt::format("Entity '{}' was released through the pool manager but is not tracked. It will be "
                         "disposed to prevent a live-object leak.",
                         name));
    return Destroy(entity->Owner());
  }
  if (!entry->IsOut() && entry->State != PooledEntityState::Available)
    return WarnOnce(
        "release-invalid-state-" + std::string(NameOf(entry->State)), entity.Get(),
        fmt::format("Pooled entity '{}' cannot be released while in state {}.", name, NameOf(entry->State)));
  if (entry->State == PooledEntityState::Available)
    WarnOnce("release-duplicate", entity.Get(),
             fmt::format("Pooled entity '{}' was released more than once. It remains available in its pool.",
                         name));
  if (auto pool = entry->Pool.lock()) pool->Release(*entry);
}

void PooledEntitiesManager::ClearEntities(const Reference& reference) {
  if (!reference.HasKey())
    return WarnOnce("clear-invalid-reference", nullptr,
                    "An entity pool with an invalid asset reference cannot be cleared.");
  if (auto* pool = _pooledEntitiesById.Find(reference.Key())) PoolPtr(*pool)->DisposeEntries();
}

void PooledEntitiesManager::ClearAllEntities() {
  OnBiomeLoaded();
  for (auto& [id, pool] : _pooledEntitiesById) PoolPtr(pool)->DisposeEntries();
}

void PooledEntitiesManager::OnBiomeLoaded() { RetirePools(PooledEntityClearCondition::OnBiomeLoaded); }

void PooledEntitiesManager::OnSceneLoaded(const std::string&) {
  RetirePools(PooledEntityClearCondition::OnSceneLoaded);
}

// Whatever still flies or burns belongs to the scene that ended.
void PooledEntitiesManager::OnSceneUnloaded(const std::string&) {
  for (auto& [id, pool] : _pooledEntitiesById) PoolPtr(pool)->ReleaseEntitiesLeftInPool();
}

void PooledEntitiesManager::RetirePools(PooledEntityClearCondition condition) {
  std::vector<PoolPtr> retired;
  for (auto& [id, pool] : _pooledEntitiesById)
    if (pool->ClearCondition() == condition) retired.push_back(pool);
  for (auto& pool : retired) _pooledEntitiesById.Remove(pool->AssetGuid());
  for (auto& pool : retired) pool->Retire();
}

void PooledEntitiesManager::WarnOnce(const std::string& key, const Component* entity,
                                     const std::string& text) {
  if (_reportedContractWarnings.emplace(key, entity ? entity->Owner().Id() : ObjectId{}).second)
    Log::Warning(text, entity ? entity->Name() : "");
}

}  // namespace game
