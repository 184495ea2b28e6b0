#include "game/core/pools/pooled_entities.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/errors.h"
#include "engine/world.h"

namespace game {

using namespace engine;

PooledEntities::PooledEntities(const AssetRef<SceneObject>& entityTemplate, const PoolSettings& settings,
                               SceneObject& parent)
    : _entityTemplate(entityTemplate),
      _settings(settings),
      _releasedEntitiesParent(&parent.AddChild(entityTemplate.Key())) {}

void PooledEntities::RequireNotRetired() const {
  if (_isRetired)
    throw OperationInvalid(
        fmt::format("Pool '{}' is retired and must be registered again before use.", AssetGuid()));
}

SceneObject* PooledEntities::TryCheckoutEntity(Initializer initializer, bool isProtected,
                                               const Placement* placement) {
  auto entry = TryGetEntityForCheckout();
  if (!entry) return nullptr;
  auto& object = *entry->Entity;
  int64_t sequence = entry->CheckoutSequence = ++_nextCheckoutSequence;
  entry->State = PooledEntityState::CheckingOut;
  entry->IsProtected = isProtected;
  try {
    if (placement) {
      object.SetParent(&placement->Parent);
      object.SetPosition(placement->Position);
    }
    initializer(object);
    if (entry->State != PooledEntityState::CheckingOut)
      throw OperationInvalid("The pooled entity changed state during checkout initialization.");
    entry->State = PooledEntityState::CheckedOut;
    object.SetActive(true);
    // Its own hooks may have ended its work already, and somebody else may use it by now.
    bool isStillOut = entry->State == PooledEntityState::CheckedOut && entry->CheckoutSequence == sequence;
    if (isStillOut && entry->Behaviour) entry->Behaviour->OnPoolCheckout();
  } catch (...) {
    if (entry->IsOut()) Release(*entry);
    throw;
  }
  return &object;
}

std::shared_ptr<PooledEntity> PooledEntities::TryGetEntityForCheckout() {
  RequireNotRetired();
  DropDestroyedEntries();
  for (auto& entry : _entities)
    if (entry->State == PooledEntityState::Available) return entry;
  if (CanGrow()) return InstantiatePooledEntity();

  auto oldest = OldestCheckedOut();
  if (oldest) Release(*oldest);
  if (oldest && (oldest->State != PooledEntityState::Available || !oldest->Exists()))
    throw OperationInvalid(
        fmt::format("The oldest checked-out entity in pool '{}' could not be recycled.", AssetGuid()));
  return oldest;
}

std::shared_ptr<PooledEntity> PooledEntities::OldestCheckedOut() const {
  std::shared_ptr<PooledEntity> oldest;
  for (auto& entry : _entities)
    if (entry->State == PooledEntityState::CheckedOut && !entry->IsProtected &&
        (!oldest || entry->CheckoutSequence < oldest->CheckoutSequence))
      oldest = entry;
  return oldest;
}

void PooledEntities::DropDestroyedEntries() {
  std::erase_if(_entities, [](const auto& entry) {
    return entry->State != PooledEntityState::Instantiating && !entry->Exists();
  });
}

std::shared_ptr<PooledEntity> PooledEntities::InstantiatePooledEntity() {
  auto entry = std::make_shared<PooledEntity>(weak_from_this());
  _entities.push_back(entry);  // counts from now on: what is being created may ask this pool for another one
  _isBroken = true;
  try {
    CompleteInstantiation(entry, Instantiate(*_entityTemplate.Load(), _releasedEntitiesParent.Get()));
  } catch (const std::exception& error) {
    std::erase(_entities, entry);
    throw OperationInvalid(
        fmt::format("Could not instantiate pooled entity '{}'. {}", AssetGuid(), error.what()));
  }
  _isBroken = false;
  return entry;
}

void PooledEntities::CompleteInstantiation(const std::shared_ptr<PooledEntity>& entry, SceneObject& object) {
  entry->Entity = &object;
  entry->Behaviour = object.Find<GenericPooledEntity>();
  if (entry->Behaviour) entry->Behaviour->_entry = entry;
  entry->State = PooledEntityState::Available;
  object.SetActive(false);
}

void PooledEntities::RegisterEntity(GenericPooledEntity& entity) {
  RequireNotRetired();
  DropDestroyedEntries();
  if (!CanGrow())
    throw OperationInvalid(
        fmt::format("Cannot register '{}' because pool '{}' has reached its maximum of {} entities.",
                    entity.Name(), AssetGuid(), MaximumAmount()));
  _entities.push_back(std::make_shared<PooledEntity>(weak_from_this()));
  CompleteInstantiation(_entities.back(), entity.Owner());
}

void PooledEntities::EndUse(PooledEntity& entry) {
  entry.State = PooledEntityState::Releasing;
  if (auto* behaviour = entry.Behaviour.Get())
    Guarded(behaviour, "OnPoolRelease", [&] { behaviour->OnPoolRelease(); });
}

void PooledEntities::Release(PooledEntity& entry) {
  if (entry.IsOut()) EndUse(entry);
  if (entry.State != PooledEntityState::Clearing) NormalizeAvailable(entry);
}

void PooledEntities::NormalizeAvailable(PooledEntity& entry) {
  entry.IsProtected = false;
  if (entry.Exists()) {
    entry.Entity->SetActive(false);
    entry.Entity->SetParent(_releasedEntitiesParent.Get());
  }
  entry.State = PooledEntityState::Available;
}

void PooledEntities::CleanUpPool() {
  DropDestroyedEntries();
  int wanted = _settings.minimumAmount;
  if (_settings.maximumAmount != -1) wanted = std::min(wanted, _settings.maximumAmount);
  while (!_isBroken && static_cast<int>(_entities.size()) < wanted) InstantiatePooledEntity();
}

void PooledEntities::ReleaseEntitiesLeftInPool() {
  for (auto& entry : std::vector(_entities))
    if (entry->IsOut() && entry->Exists() && entry->Entity->IsBelow(*_releasedEntitiesParent))
      Release(*entry);
}

void PooledEntities::ClearEntity(PooledEntity& entry) {
  if (entry.IsOut()) EndUse(entry);
  if (entry.State == PooledEntityState::Clearing) return;
  entry.State = PooledEntityState::Clearing;
  if (entry.Behaviour) entry.Behaviour->_entry.reset();
  if (!entry.Exists()) return;
  entry.Entity->SetActive(false);
  Destroy(*entry.Entity);
}

void PooledEntities::DisposeEntries() {
  for (auto& entry : std::exchange(_entities, {})) ClearEntity(*entry);
}

void PooledEntities::Retire() {
  if (std::exchange(_isRetired, true)) return;
  DisposeEntries();
  if (_releasedEntitiesParent) Destroy(*_releasedEntitiesParent);
}

}  // namespace game
