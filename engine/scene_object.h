#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/component.h"
#include "engine/vec.h"

namespace engine {

enum class Include { All, Active };  // active: by the own flags of the objects below the one that is asked
enum class Keep { LocalPlace, WorldPlace };

// A node of the scene: a name, a place in the tree and its components, in authored order. An object that
// never was put into the world is a template: it can be read and copied, and gets no callbacks.
class SceneObject final : public Object {
 public:
  SceneObject() = default;
  ~SceneObject() override;

  std::string Name;  // an instance keeps its template's
  std::string Tag;
  int Layer() const { return _layer; }  // see LayerTable
  void SetLayer(int layer);

  // Activating and deactivating take effect at once; the latter stops the routines below.
  bool IsActiveSelf() const { return _isActiveSelf; }
  bool IsActive() const { return _isActive; }  // and so is everything above
  void SetActive(bool isActive);

  SceneObject* Parent() const;  // null at the top
  void SetParent(SceneObject* parent, Keep keep = Keep::LocalPlace);
  // Without what is being destroyed.
  std::span<const std::unique_ptr<SceneObject>> Children() const { return _children; }
  SceneObject& AddChild(std::string name = "");  // a new, empty object
  int SiblingIndex() const;
  void SetSiblingIndex(int index);               // clamped to the ends
  bool IsBelow(const SceneObject& other) const;  // or the same
  // Itself or something above it: from the call on, though it lasts to the end of the frame.
  bool IsDestroyed() const;

  // Stays through scene changes, with its children. Only for objects at the top.
  void SurviveSceneChanges() { _survives = true; }

  Vec2 LocalPosition() const { return _position; }
  float LocalRotation() const { return _rotation; }  // degrees, counter-clockwise
  Vec2 LocalScale() const { return _scale; }
  void SetLocalPosition(Vec2 position);
  void SetLocalRotation(float degrees);
  void SetLocalScale(Vec2 scale);
  const Transform& Place() const;  // in the world
  // Where it is seen: frames fall between two physics steps, and so does what the steps move.
  Transform DrawnPlace() const;
  Vec2 Position() const { return Place().origin; }
  float Rotation() const { return Place().Rotation(); }
  Vec2 Up() const { return Place().up.Normalized(); }
  void SetPosition(Vec2 position);
  void SetRotation(float degrees);
  void TellMoves() { _tellsMoves = true; }  // to its components; once for each time that Place was read

  // T is a component type or an interface that components implement.
  template <class T>
  T* Find() const {
    for (auto& component : _components)
      if (auto* found = dynamic_cast<T*>(component.get())) return found;
    return nullptr;
  }
  // What must be there. Its absence is an error that names it; where content could forget it, let the asking
  // type name it in REGISTER_TYPE, so that the build finds out.
  template <class T>
  T& Get() const {
    return Present(Find<T>());
  }
  template <class T>
  T& GetInChildren() const {
    return Present(FindInChildren<T>());
  }
  template <class T>
  T* FindInParents() const {  // itself first
    for (auto* object = this; object; object = object->Parent())
      if (auto* found = object->Find<T>()) return found;
    return nullptr;
  }
  template <class T>
  T* FindInChildren(Include include = Include::All) const {  // itself first, then depth first
    if (auto* found = Find<T>()) return found;
    for (auto& child : _children)
      if (include == Include::All || child->_isActiveSelf)
        if (auto* found = child->FindInChildren<T>(include)) return found;
    return nullptr;
  }
  // Itself and everything below: parents before children, components in authored order.
  template <class T>
  std::vector<T*> FindAll(Include include = Include::All) const {
    std::vector<T*> found;
    Visit(
        [&](Component& component) {
          if (auto* match = dynamic_cast<T*>(&component)) found.push_back(match);
        },
        include);
    return found;
  }
  template <class T>
  T& Add() {
    return dynamic_cast<T&>(AddComponent(AuthoredType::Of(typeid(T))));
  }
  template <class T>
  T& FindOrAdd() {
    auto* found = Find<T>();
    return found ? *found : Add<T>();
  }
  SceneObject* ChildAt(std::string_view path) const;  // "ring/gem"; null when there is none

  std::span<const std::unique_ptr<Component>> Components() const { return _components; }
  template <class Visitor>
  void Visit(const Visitor& visitor, Include include = Include::All) const {
    for (auto& component : _components) visitor(*component);
    for (auto& child : _children)
      if (include == Include::All || child->_isActiveSelf) child->Visit(visitor, include);
  }

  // The inert original that instances are copied from.
  static std::unique_ptr<SceneObject> LoadTemplate(const Json& authored);
  std::unique_ptr<SceneObject> Copy() const;  // authored fields only, also of an object that lives

 private:
  friend class Component;
  friend class TemplateBuilder;
  friend class TemplateCopier;
  friend class World;

  SceneObject* _parent = nullptr;
  std::vector<std::unique_ptr<Component>> _components;
  std::vector<std::unique_ptr<SceneObject>> _children;
  Vec2 _position, _scale{1, 1};
  float _rotation = 0;
  int _layer = 0;
  Vec2 _stepMove;  // in the last physics step that moved it
  uint64_t _movedInStep = 0;
  mutable Transform _place;
  mutable bool _isPlaceKnown = false;
  bool _isActiveSelf = true, _isActive = false, _isDestroyed = false, _survives = false, _tellsMoves = false;

  Component& AddComponent(const AuthoredType& type);
  template <class T>
  T& Present(T* component) const {
    if (!component) ThrowMissing(typeid(T));
    return *component;
  }
  [[noreturn]] void ThrowMissing(const std::type_info& component) const;
  std::unique_ptr<SceneObject> TakeFromParent();
  void Attach(std::unique_ptr<SceneObject> child);  // quietly: see RefreshActivity
  void PlaceChanged();
  void RefreshActivity();  // after anything that changes who is active
  bool RefreshFlags(bool isParentActive);
  void EndLives();
};

template <class T>
T* Component::Find() const {
  return _owner->Find<T>();
}
template <class T>
T& Component::Get() const {
  return _owner->Get<T>();
}

}  // namespace engine
