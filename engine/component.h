#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/authored.h"
#include "engine/routine.h"

namespace engine {

class Collider;
class SceneObject;

// A behaviour of a scene object. The engine calls the hooks that a type overrides and reports what they
// throw.
class Component : public AuthoredObject {
 public:
  SceneObject& Owner() const { return *_owner; }
  const std::string& Name() const;  // its object's

  // A disabled component gets no hooks; its routines go on.
  bool IsEnabled() const { return _isEnabled; }
  void SetEnabled(bool isEnabled);
  bool IsActiveAndEnabled() const;
  bool HasStarted() const { return _isStarted; }

  // On the same object: what may be missing, and what must be there. See SceneObject.
  template <class T>
  T* Find() const;
  template <class T>
  T& Get() const;

  // The first step runs before this returns, and its error reaches the caller. Nothing starts on an inactive
  // object.
  RoutineHandle StartRoutine(Routine routine);
  static void StopRoutine(RoutineHandle& routine);  // and empties the handle
  void StopAllRoutines();

  virtual void OnCreated() {}  // once, when its object is first active; the whole template exists
  virtual void OnEnabled() {}  // each time it begins to run
  virtual void OnStarted() {}  // once, before its first frame
  virtual void OnPhysicsStep() {}
  virtual void OnUpdate() {}
  virtual void OnLateUpdate() {}
  virtual void OnDisabled() {}   // each time it ceases to run
  virtual void OnDestroyed() {}  // only what was created

  // These two must not change the tree.
  virtual void OnParentChanged() {}  // somewhere above, while it is active
  virtual void OnMoved() {}          // or changed its layer, where SceneObject::TellMoves was called

  // For every collider that touches one of this object's triggers, or whose trigger one of its colliders
  // touches. The colliders of a body count for the body's object too.
  virtual void OnTriggerEnter(Collider&) {}
  virtual void OnTriggerStay(Collider&) {}
  virtual void OnTriggerExit(Collider&) {}
  virtual void OnCollisionEnter(Collider&) {}  // two solid bodies met

 private:
  friend class SceneObject;
  friend class World;
  friend class HookList;

  SceneObject* _owner = nullptr;
  std::vector<std::weak_ptr<RoutineRun>> _routines;
  uint32_t _runs = 0;  // counts how often it began to run, so that lists notice a restart
  bool _isEnabled = true, _isCreated = false, _isStarted = false, _isRunning = false;

  void Refresh();  // begins or ceases to run, whichever is due
};

}  // namespace engine
