#include "engine/scene_object.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/world.h"

namespace engine {

const std::string& Component::Name() const { return _owner->Name; }

void Component::SetEnabled(bool isEnabled) {
  _isEnabled = isEnabled;
  if (_isCreated) Refresh();
}

bool Component::IsActiveAndEnabled() const { return _isEnabled && _owner->_isActive; }

void Component::Refresh() {
  bool shouldRun = IsActiveAndEnabled();
  if (shouldRun == _isRunning) return;
  _isRunning = shouldRun;
  if (shouldRun) {
    ++_runs;
    World::Current().BeginToRun(*this);
    Guarded(this, "OnEnabled", [this] { OnEnabled(); });
  } else {
    Guarded(this, "OnDisabled", [this] { OnDisabled(); });
  }
}

RoutineHandle Component::StartRoutine(Routine routine) {
  if (!_owner->_isActive) {
    Log::Warning("a routine was not started, since its object is not active", Name());
    return {};
  }
  auto run = std::make_shared<RoutineRun>(std::move(routine));
  std::erase_if(_routines, [](const auto& other) { return other.expired(); });
  _routines.push_back(run);
  World::Current()._routines.push_back({run, this});
  run->Resume();
  return run;
}

void Component::StopRoutine(RoutineHandle& routine) {
  if (auto run = routine.lock()) run->Stop();
  routine.reset();
}

void Component::StopAllRoutines() {
  for (auto& routine : std::exchange(_routines, {}))
    if (auto run = routine.lock()) run->Stop();
}

SceneObject::~SceneObject() = default;

void SceneObject::ThrowMissing(const std::type_info& component) const {
  throw OperationInvalid(fmt::format("'{}' has no {}", Name, ReadableName(component)));
}

SceneObject* SceneObject::Parent() const {
  return _parent && _parent->_parent == _parent ? nullptr : _parent;
}

// Who is active is settled for the whole tree before the first hook runs. A hook may change it again, so each
// component is asked at its turn.
void SceneObject::RefreshActivity() {
  if (!RefreshFlags(_parent && _parent->_isActive)) return;
  static std::vector<Component*> turns;  // kept, and shared with the changes that hooks make meanwhile
  size_t first = turns.size();
  Visit([&](Component& component) { turns.push_back(&component); });
  for (size_t i = first, end = turns.size(); i < end; ++i) {
    auto* component = turns[i];  // lasts to the end of the frame, whatever the hooks do
    auto& owner = *component->_owner;
    if (owner._isActive && !std::exchange(component->_isCreated, true))
      Guarded(component, "OnCreated", [&] { component->OnCreated(); });
    else if (!component->_isCreated)
      continue;
    component->Refresh();
    if (!owner._isActive) component->StopAllRoutines();
  }
  turns.resize(first);
}

bool SceneObject::RefreshFlags(bool isParentActive) {
  bool isActive = isParentActive && _isActiveSelf, hasChanged = isActive != _isActive;
  _isActive = isActive;
  if (hasChanged)
    for (auto& child : _children) child->RefreshFlags(isActive);
  return hasChanged;
}

void SceneObject::SetActive(bool isActive) {
  _isActiveSelf = isActive;
  RefreshActivity();
}

std::unique_ptr<SceneObject> SceneObject::TakeFromParent() {
  auto& siblings = _parent->_children;
  auto place =
      std::find_if(siblings.begin(), siblings.end(), [this](auto& held) { return held.get() == this; });
  auto taken = std::move(*place);
  siblings.erase(place);
  return taken;
}

void SceneObject::Attach(std::unique_ptr<SceneObject> child) {
  child->_parent = this;
  child->PlaceChanged();
  _children.push_back(std::move(child));
}

void SceneObject::SetParent(SceneObject* parent, Keep keep) {
  if (!parent) parent = &World::Current()._root;
  if (_isDestroyed || parent == _parent) return;
  if (parent->IsBelow(*this)) throw std::invalid_argument("'" + Name + "' can't become a child of its own");
  Transform before = Place();
  parent->Attach(TakeFromParent());
  if (keep == Keep::WorldPlace) {
    SetPosition(before.origin);
    SetRotation(before.Rotation());
    Vec2 scale = before.Scale(), above = parent->Place().Scale();
    if (above.x != 0 && above.y != 0) SetLocalScale({scale.x / above.x, scale.y / above.y});
  }
  if (_isActive)
    Visit([](Component& component) {
      Guarded(&component, "OnParentChanged", [&] { component.OnParentChanged(); });
    });
  RefreshActivity();
}

bool SceneObject::IsDestroyed() const {
  for (auto* object = this; object; object = object->Parent())
    if (object->_isDestroyed) return true;
  return false;
}

SceneObject& SceneObject::AddChild(std::string name) {
  auto child = std::make_unique<SceneObject>();
  child->Name = std::move(name);
  child->_layer = _layer;
  child->_isActive = _isActive;
  auto& added = *child;
  Attach(std::move(child));
  return added;
}

int SceneObject::SiblingIndex() const {
  if (!_parent || _isDestroyed) return 0;
  const auto& siblings = _parent->_children;
  auto place =
      std::find_if(siblings.begin(), siblings.end(), [this](auto& held) { return held.get() == this; });
  return static_cast<int>(place - siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
  if (!_parent || _isDestroyed) return;
  auto& siblings = _parent->_children;
  auto taken = TakeFromParent();
  index = std::clamp(index, 0, static_cast<int>(siblings.size()));
  siblings.insert(siblings.begin() + index, std::move(taken));
}

bool SceneObject::IsBelow(const SceneObject& other) const {
  for (auto* object = this; object; object = object->Parent())
    if (object == &other) return true;
  return false;
}

SceneObject* SceneObject::ChildAt(std::string_view path) const {
  auto name = path.substr(0, path.find('/'));
  for (auto& child : _children)
    if (child->Name == name)
      return name.size() == path.size() ? child.get() : child->ChildAt(path.substr(name.size() + 1));
  return nullptr;
}

Component& SceneObject::AddComponent(const AuthoredType& type) {
  auto made = type.Create();
  auto* component = dynamic_cast<Component*>(made.get());
  if (!component) throw ContentError(std::string(type.Name) + " is no component");
  made.release();
  _components.emplace_back(component);
  component->_owner = this;
  if (_isActive) {
    component->_isCreated = true;
    Guarded(component, "OnCreated", [&] { component->OnCreated(); });
    component->Refresh();
  }
  return *component;
}

void SceneObject::SetLayer(int layer) {
  if (std::exchange(_layer, layer) != layer && _tellsMoves)
    for (auto& component : _components) component->OnMoved();
}

void SceneObject::PlaceChanged() {
  if (!std::exchange(_isPlaceKnown, false)) return;  // then everything below waits for a fresh look too
  if (_tellsMoves)
    for (auto& component : _components) component->OnMoved();
  for (auto& child : _children) child->PlaceChanged();
}

const Transform& SceneObject::Place() const {
  if (!_isPlaceKnown) {
    _place = Transform::Of(_position, _rotation, _scale);
    if (_parent && _parent != this) _place = _parent->Place() * _place;
    _isPlaceKnown = true;
  }
  return _place;
}

Transform SceneObject::DrawnPlace() const {
  constexpr float Jump = 0.5f;  // whoever moves farther in one step was put there
  Transform place = Place();
  for (auto* object = this; object && object->_parent != object; object = object->_parent)
    if (object->_movedInStep && object->_movedInStep == GameClock.step &&
        object->_stepMove.SquaredLength() < Jump * Jump) {
      Vec2 move = object->_parent ? object->_parent->Place().Direction(object->_stepMove) : object->_stepMove;
      place.origin -= move * (1 - GameClock.sinceStep);
    }
  return place;
}

void SceneObject::SetLocalPosition(Vec2 position) {
  if (position == _position) return;
  bool isSameStep = GameClock.isStepping && _movedInStep == GameClock.step;
  _stepMove = (isSameStep ? _stepMove : Vec2{}) + position - _position;
  _movedInStep = GameClock.isStepping ? GameClock.step : 0;
  _position = position;
  PlaceChanged();
}
void SceneObject::SetLocalRotation(float degrees) {
  if (degrees == _rotation) return;
  _rotation = degrees;
  PlaceChanged();
}
void SceneObject::SetLocalScale(Vec2 scale) {
  if (scale == _scale) return;
  _scale = scale;
  PlaceChanged();
}
void SceneObject::SetPosition(Vec2 position) {
  SetLocalPosition(_parent ? _parent->Place().InversePoint(position) : position);
}
void SceneObject::SetRotation(float degrees) {
  SetLocalRotation(_parent ? degrees - _parent->Place().Rotation() : degrees);
}

// Routines are freed while their components are whole; then nobody reaches a half destroyed tree.
void SceneObject::EndLives() {
  Visit([](Component& component) { component.StopAllRoutines(); });
  Visit([](Component& component) { component.EndLife(); });
  auto endObjects = [](auto& self, SceneObject& object) -> void {
    object.EndLife();
    for (auto& child : object._children) self(self, *child);
  };
  endObjects(endObjects, *this);
}

}  // namespace engine
