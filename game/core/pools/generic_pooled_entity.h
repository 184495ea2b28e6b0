#pragma once

#include <memory>

#include "engine/component.h"

namespace game {

struct PooledEntity;

// What is taken from a pool and goes back there instead of being created and destroyed.
class GenericPooledEntity : public engine::Component {
 public:
  AUTHORED(engine::Component)

  bool IsPoolBound() const { return _entry != nullptr; }
  bool IsCheckedOut() const;  // from before the initializer runs until the release begins

  virtual void OnPoolCheckout() {}  // active and initialized
  virtual void OnPoolRelease() {}   // still active

  bool ReleaseToPool();  // false when it is not checked out

 protected:
  // For whoever is of no use once somebody switched it off, or what it hangs on: call it in OnDisabled.
  void ReleaseIfSwitchedOff();

 private:
  friend class PooledEntities;
  friend class PooledEntitiesManager;
  std::shared_ptr<PooledEntity> _entry;
};

}  // namespace game
