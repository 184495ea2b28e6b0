#pragma once

#include <array>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/scene_object.h"
#include "engine/single.h"

namespace engine {

// The places of a frame where the engine's own systems work, in this order.
enum class FramePhase {
  Input,
  Navigation,  // once in each physics step, after the components' step hooks
  Physics,     // the same, after it
  Animation,
  Tweens,
  Layout,  // after the late updates
  Drawing,
  LostContacts,  // before anything destroyed is freed, also while time stands still
  Count
};

// The components that have one hook, in the order in which they began to run. What started together stands in
// the order of the tree.
class HookList {
 public:
  void Add(Component& component) { _entries.push_back({&component, component.Id(), component._runs}); }
  // Calls the hook on whoever runs at its turn; who begins to run meanwhile has to wait for the next walk.
  template <class Call>
  void Walk(const Call& call) {
    bool hasStale = false;
    for (size_t i = 0, count = _entries.size(); i < count; ++i) {
      auto [component, id, runs] = _entries[i];
      if (!Object::IsAlive(id) || !component->_isRunning || component->_runs != runs)
        hasStale = true;
      else
        call(*component);
    }
    if (hasStale)
      std::erase_if(_entries, [](const Entry& entry) {
        return !Object::IsAlive(entry.id) || !entry.component->_isRunning ||
               entry.component->_runs != entry.runs;
      });
  }
  bool IsEmpty() const { return _entries.empty(); }
  std::vector<Component*> TakeRunning();  // empties the list

 private:
  struct Entry {
    Component* component;
    ObjectId id;
    uint32_t runs;
  };
  std::vector<Entry> _entries;
};

// Everything that lives, and the frame that moves it.
class World : public Object, public Single<World> {
 public:
  World();
  ~World() override;

  // Created and enabled hooks have run when this returns; started comes before the object's first frame.
  SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr);
  SceneObject& Instantiate(const SceneObject& original, Vec2 position, SceneObject* parent = nullptr);
  SceneObject& Add(std::string name);  // a new, empty object at the top
  void Destroy(SceneObject& object);   // takes effect at the end of the frame

  // Replaces all objects but the survivors, in a later frame. Requests are served in order.
  void LoadScene(std::string key);
  const std::string& CurrentScene() const { return _scene; }

  SafeAction<const std::string&> SceneUnloaded, SceneLoaded;
  SafeAction<const std::string&, const std::string&> SceneFailed;  // its key, and what was wrong

  // The app's own life. Everything still exists when these are raised.
  SafeAction<bool> Paused;  // true: it goes to the background
  SafeAction<> FocusLost, Quitting;
  void Quit();  // the app ends after this frame
  bool IsQuitting() const { return _isQuitting; }
  void Clear();  // destroys everything, while the systems that it needs still exist

  SafeAction<>& At(FramePhase phase) { return _phases[static_cast<size_t>(phase)]; }
  void Frame(double realDelta);

  std::span<const std::unique_ptr<SceneObject>> Objects() const { return _root.Children(); }  // at the top
  size_t RunningRoutines() const { return _routines.size(); }

 private:
  friend class Component;
  friend class SceneObject;

  struct Running {
    std::shared_ptr<RoutineRun> run;
    Component* owner;  // alive while the routine runs
  };

  SceneObject _root;
  std::vector<std::unique_ptr<SceneObject>> _destroyed;
  HookList _toStart;
  std::array<HookList, static_cast<size_t>(Hook::Count)> _hooks;
  std::vector<Running> _routines;
  std::array<SafeAction<>, static_cast<size_t>(FramePhase::Count)> _phases;
  std::deque<std::string> _sceneRequests;
  std::string _scene;
  double _physicsTime = 0;  // how far the steps have come
  bool _isQuitting = false;

  void BeginToRun(Component& component);
  void ListHooks(Component& component);
  void StartNewcomers();
  void PhysicsSteps();
  template <class Call>
  void CallHook(Hook hook, const char* name, const Call& call);
  void ResumeRoutines(RoutinePhase phase);
  void ChangeScene();
  void RemoveDestroyed();
  void Run(FramePhase phase);
};

inline SceneObject& Instantiate(const SceneObject& original, SceneObject* parent = nullptr) {
  return World::Current().Instantiate(original, parent);
}
inline void Destroy(SceneObject& object) { World::Current().Destroy(object); }

// The border between engine and game: what is thrown behind it is logged and reported, and the frame goes on.
void ReportError(const Component* component, std::string_view what);  // the exception being handled
template <class Call>
void Guarded(const Component* component, std::string_view what, const Call& call) {
  try {
    call();
  } catch (...) {
    ReportError(component, what);
  }
}

}  // namespace engine
