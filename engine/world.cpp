#include "engine/world.h"

#include <algorithm>

#include "engine/assets.h"
#include "engine/log.h"

namespace engine {

void ReportError(const Component* component, std::string_view what) {
  std::string text = "something that is no exception";
  try {
    throw;
  } catch (const std::exception& error) {
    text = error.what();
  } catch (...) {
  }
  auto context = component ? component->Name() + " (" + std::string(component->TypeName()) + ")" : "";
  Log::Error("error in " + std::string(what) + ": " + text, context);
}

std::vector<Component*> HookList::TakeRunning() {
  std::vector<Component*> taken;
  for (auto& entry : std::exchange(_entries, {}))
    if (Object::IsAlive(entry.id) && entry.component->_isRunning && entry.component->_runs == entry.runs)
      taken.push_back(entry.component);
  return taken;
}

World::World() {
  GameClock = Clock{.localNow = GameClock.localNow};  // a new game begins at 0
  _root._parent = &_root;                             // marks the top: see SceneObject::Parent
  _root._isActive = true;
}

World::~World() { Clear(); }

void World::Clear() {
  _isQuitting = true;
  while (!_root._children.empty()) Destroy(*_root._children.back());  // whoever came first serves the others
  RemoveDestroyed();
  Object::FreeBuried();
}

SceneObject& World::Instantiate(const SceneObject& original, SceneObject* parent) {
  auto copy = original.Copy();
  auto& object = *copy;
  (parent ? parent : &_root)->Attach(std::move(copy));
  object.RefreshActivity();
  return object;
}

SceneObject& World::Instantiate(const SceneObject& original, Vec2 position, SceneObject* parent) {
  auto copy = original.Copy();
  auto& object = *copy;
  (parent ? parent : &_root)->Attach(std::move(copy));
  object.SetPosition(position);
  object.RefreshActivity();
  return object;
}

SceneObject& World::Add(std::string name) { return _root.AddChild(std::move(name)); }

void World::Destroy(SceneObject& object) {
  if (std::exchange(object._isDestroyed, true)) return;
  _destroyed.push_back(object.TakeFromParent());
}

void World::Quit() {
  if (std::exchange(_isQuitting, true)) return;
  Guarded(nullptr, "a handler of Quitting", [this] { Quitting.Invoke(); });
}

void World::BeginToRun(Component& component) {
  if (component._isStarted)
    ListHooks(component);
  else
    _toStart.Add(component);
}

void World::ListHooks(Component& component) {
  for (size_t hook = 0; hook < _hooks.size(); ++hook)
    if (component.Type().Has(static_cast<Hook>(hook))) _hooks[hook].Add(component);
}

void World::StartNewcomers() {
  while (!_toStart.IsEmpty())  // what a started hook creates begins in the same frame
    for (auto* component : _toStart.TakeRunning()) {
      if (!component->_isRunning || std::exchange(component->_isStarted, true)) continue;
      ListHooks(*component);
      Guarded(component, "OnStarted", [&] { component->OnStarted(); });
    }
}

template <class Call>
void World::CallHook(Hook hook, const char* name, const Call& call) {
  _hooks[static_cast<size_t>(hook)].Walk(
      [&](Component& component) { Guarded(&component, name, [&] { call(component); }); });
}

void World::Run(FramePhase phase) {
  Guarded(nullptr, "the engine", [&] { At(phase).Invoke(); });
}

void World::ResumeRoutines(RoutinePhase phase) {
  ++GameClock.pass;
  bool hasEnded = false;
  for (size_t i = 0, count = _routines.size(); i < count; ++i) {  // a step may start others
    auto run = _routines[i].run;
    if (run->IsRunning()) Guarded(_routines[i].owner, "a routine", [&] { run->ResumeIfDue(phase); });
    hasEnded |= !run->IsRunning();
  }
  if (hasEnded) std::erase_if(_routines, [](const Running& routine) { return !routine.run->IsRunning(); });
}

void World::PhysicsSteps() {
  double end = GameClock.now;
  float frameDelta = GameClock.delta;
  while (_physicsTime + Clock::PhysicsStep <= end + 1e-9) {
    _physicsTime += Clock::PhysicsStep;
    ++GameClock.step;
    GameClock.isStepping = true;
    GameClock.now = _physicsTime;
    GameClock.delta = Clock::PhysicsStep;
    CallHook(Hook::PhysicsStep, "OnPhysicsStep", [](Component& component) { component.OnPhysicsStep(); });
    Run(FramePhase::Navigation);
    Run(FramePhase::Physics);
    ResumeRoutines(RoutinePhase::PhysicsStep);
    GameClock.isStepping = false;
  }
  GameClock.sinceStep = static_cast<float>((end - _physicsTime) / Clock::PhysicsStep);
  GameClock.now = end;
  GameClock.delta = frameDelta;
}

void World::Frame(double realDelta) {
  ++GameClock.frame;
  GameClock.realDelta = static_cast<float>(realDelta);
  GameClock.realNow += realDelta;
  GameClock.delta = std::min(GameClock.realDelta, Clock::LongestDelta) * GameClock.scale;
  GameClock.now += GameClock.delta;

  if (!_sceneRequests.empty()) ChangeScene();
  Run(FramePhase::Input);
  StartNewcomers();
  PhysicsSteps();
  StartNewcomers();
  CallHook(Hook::Update, "OnUpdate", [](Component& component) { component.OnUpdate(); });
  ResumeRoutines(RoutinePhase::Frame);
  Run(FramePhase::Animation);
  Run(FramePhase::Tweens);
  CallHook(Hook::LateUpdate, "OnLateUpdate", [](Component& component) { component.OnLateUpdate(); });
  Run(FramePhase::Layout);
  Run(FramePhase::Drawing);
  ResumeRoutines(RoutinePhase::EndOfFrame);
  RemoveDestroyed();
  Object::FreeBuried();
}

void World::LoadScene(std::string key) { _sceneRequests.push_back(std::move(key)); }

void World::ChangeScene() {
  std::string key = std::move(_sceneRequests.front());
  _sceneRequests.pop_front();
  std::unique_ptr<SceneObject> scene;
  try {
    scene = Assets::Current().Load<SceneObject>(key)->Copy();
  } catch (const std::exception& error) {  // the old scene goes on
    Log::Error("the scene could not be loaded: " + std::string(error.what()), key);
    Guarded(nullptr, "a handler of SceneFailed", [&] { SceneFailed.Invoke(key, error.what()); });
    return;
  }

  std::vector<SceneObject*> old;
  for (auto& object : _root._children)
    if (!object->_survives) old.push_back(object.get());
  for (auto* object : old) Destroy(*object);
  RemoveDestroyed();
  if (!_scene.empty())
    Guarded(nullptr, "a handler of SceneUnloaded", [this] { SceneUnloaded.Invoke(_scene); });

  _scene = key;
  std::vector<Ref<SceneObject>> fresh;
  for (auto& object : std::exchange(scene->_children, {})) {
    fresh.push_back(object.get());
    _root.Attach(std::move(object));
  }
  for (auto& object : fresh)
    if (object && !object->_isDestroyed) object->RefreshActivity();
  Guarded(nullptr, "a handler of SceneLoaded", [this] { SceneLoaded.Invoke(_scene); });
}

void World::RemoveDestroyed() {
  if (_destroyed.empty()) {
    Run(FramePhase::LostContacts);
    if (_destroyed.empty()) return;
  }
  std::vector<std::unique_ptr<SceneObject>> dead;
  std::vector<Component*> dying;
  while (!_destroyed.empty()) {  // the hooks of the dying may destroy others, also below them
    auto batch = std::exchange(_destroyed, {});
    for (auto& object : batch) {
      object->_isActiveSelf = false;
      object->RefreshActivity();
    }
    Run(FramePhase::LostContacts);
    dying.clear();
    for (auto& object : batch) object->Visit([&](Component& component) { dying.push_back(&component); });
    for (auto* component : dying)
      if (component->Owner().IsDestroyed() && std::exchange(component->_isCreated, false))
        Guarded(component, "OnDestroyed", [&] { component->OnDestroyed(); });
    std::move(batch.begin(), batch.end(), std::back_inserter(dead));
  }
  for (auto& object : dead) object->EndLives();
}

}  // namespace engine
