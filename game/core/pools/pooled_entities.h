#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/function_ref.h"
#include "game/core/pools/generic_pooled_entity.h"

namespace game {

enum class PooledEntityClearCondition { OnSceneLoaded = 0, OnBiomeLoaded = 1, None = 100 };

struct PoolSettings {
  AUTHORED(engine::None, clearCondition, minimumAmount, maximumAmount)
  PooledEntityClearCondition clearCondition = PooledEntityClearCondition::None;
  int minimumAmount = 1;   // kept ready
  int maximumAmount = -1;  // -1: as many as are asked for
};

struct PooledEntityConfig : PoolSettings {
  AUTHORED(PoolSettings, reference)
  engine::AssetRef<engine::SceneObject> reference;
};

enum class PooledEntityState { Instantiating, Available, CheckingOut, CheckedOut, Releasing, Clearing };

class PooledEntities;

// One object of a pool.
struct PooledEntity {
  std::weak_ptr<PooledEntities> Pool;  // which may be gone before an object that is being destroyed
  engine::Ref<engine::SceneObject> Entity;
  engine::Ref<GenericPooledEntity> Behaviour;  // when it has one
  PooledEntityState State = PooledEntityState::Instantiating;
  int64_t CheckoutSequence = 0;
  bool IsProtected = false;  // a full pool never takes it back by force

  bool Exists() const { return Entity && !Entity->IsDestroyed(); }
  bool IsOut() const {
    return State == PooledEntityState::CheckingOut || State == PooledEntityState::CheckedOut;
  }
};

// All objects of one template. Those that nobody uses wait inactive under a node of their own.
class PooledEntities : public std::enable_shared_from_this<PooledEntities> {
 public:
  using Initializer = engine::FunctionRef<engine::SceneObject&>;  // runs before the object is activated
  struct Placement {
    engine::SceneObject& Parent;
    engine::Vec2 Position;  // in the world
  };

  PooledEntities(const engine::AssetRef<engine::SceneObject>& entityTemplate, const PoolSettings& settings,
                 engine::SceneObject& parent);

  const std::string& AssetGuid() const { return _entityTemplate.Key(); }
  PooledEntityClearCondition ClearCondition() const { return _settings.clearCondition; }
  int MaximumAmount() const { return _settings.maximumAmount; }
  bool IsRetired() const { return _isRetired; }

  // Null when the pool is full and everything in it is protected.
  engine::SceneObject* TryCheckoutEntity(Initializer initializer, bool isProtected,
                                         const Placement* placement = nullptr);
  void RegisterEntity(GenericPooledEntity& entity);  // one that exists already
  void Release(PooledEntity& entry);
  void CleanUpPool();                // forgets what was destroyed, and makes what is missing to the minimum
  void ReleaseEntitiesLeftInPool();  // those in use that nobody put elsewhere
  void DisposeEntries();
  void Retire();  // for good

 private:
  engine::AssetRef<engine::SceneObject> _entityTemplate;
  PoolSettings _settings;
  engine::Ref<engine::SceneObject> _releasedEntitiesParent;
  std::vector<std::shared_ptr<PooledEntity>> _entities;  // in the order of their creation
  int64_t _nextCheckoutSequence = 0;
  bool _isRetired = false;
  bool _isBroken = false;  // the template could not be instantiated

  bool CanGrow() const {
    return _settings.maximumAmount == -1 || static_cast<int>(_entities.size()) < _settings.maximumAmount;
  }
  void RequireNotRetired() const;
  void DropDestroyedEntries();
  std::shared_ptr<PooledEntity> TryGetEntityForCheckout();
  std::shared_ptr<PooledEntity> OldestCheckedOut() const;
  std::shared_ptr<PooledEntity> InstantiatePooledEntity();
  void CompleteInstantiation(const std::shared_ptr<PooledEntity>& entry, engine::SceneObject& object);
  void EndUse(PooledEntity& entry);
  void NormalizeAvailable(PooledEntity& entry);
  void ClearEntity(PooledEntity& entry);
};

}  // namespace game
