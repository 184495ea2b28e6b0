#pragma once

#include <cstdint>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/fields.h"
#include "engine/function_ref.h"
#include "engine/object.h"
#include "engine/operations.h"

namespace engine {

using Json = nlohmann::ordered_json;  // the order of components, lists and maps is authored

// A mistake in the content.
struct ContentError : std::runtime_error {
  using std::runtime_error::runtime_error;
};
// The same, told with its place: file, key, object, component and field.
struct PlacedContentError : ContentError {
  using ContentError::ContentError;
};

// Tells errors of the call with the place, unless they come with a closer one.
template <class Call>
auto WithPlace(const std::string& place, const Call& call) {
  try {
    return call();
  } catch (const PlacedContentError&) {
    throw;
  } catch (const std::exception& error) {
    throw PlacedContentError(place + ": " + error.what());
  }
}

// One value of a content file. Reading it as something else is an error that says what stands there.
class AuthoredValue {
 public:
  explicit AuthoredValue(const Json& json) : _json(&json) {}

  bool IsNull() const;
  bool IsNumber() const;
  bool IsText() const;
  bool IsList() const;
  bool IsRecord() const;

  bool Bool() const;
  double Number() const;
  int64_t Integer(int64_t min, int64_t max) const;
  const std::string& Text() const;

  size_t Size() const;                           // of a list or a record
  AuthoredValue At(size_t index) const;          // the entry's value
  const std::string& KeyAt(size_t index) const;  // of a record
  std::optional<AuthoredValue> Find(std::string_view key) const;

  const Json& Source() const { return *_json; }

 private:
  const Json* _json;
  [[noreturn]] void Expected(const char* kind) const;
};

class AuthoredObject;
class SceneObject;
class TemplateLoader;
class TemplateCopier;

// The hooks that a component type has: the engine calls no others, frame after frame.
enum class Hook { Update, LateUpdate, PhysicsStep, Count };

// What the engine knows of a type that content can name.
struct AuthoredType {
  std::string_view Name;
  std::type_index Class;
  std::unique_ptr<AuthoredObject> (*Create)();
  uint32_t Hooks = 0;                             // one bit each
  std::vector<std::string> (*Bases)();            // the closest first
  std::vector<std::string_view> (*Operations)();  // that content can call
  // The components that it can't do without, as far as they are missing on its object.
  std::vector<std::string> (*Missing)(const SceneObject& object);

  bool Has(Hook hook) const { return Hooks & 1u << static_cast<int>(hook); }

  static const AuthoredType& Named(std::string_view name);
  static const AuthoredType& Of(std::type_index type);
  static std::vector<const AuthoredType*> All();

  static const AuthoredType& Add(const AuthoredType& type);
};

// Anything whose fields stand in content files: components, assets, and records chosen by their type's name.
// Register the type in its .cpp file with REGISTER_TYPE(Name).
class AuthoredObject : public Object {
 public:
  template <class Visitor>
  void Fields(Visitor&) {}

  virtual const AuthoredType& Type() const;
  std::string_view TypeName() const { return Type().Name; }

  template <class Visitor>
  void Operations(Visitor&) {}
  // Calls one of the type's operations; false when it has none of that name that takes such an argument.
  virtual bool Call(std::string_view, const OperationArgument& = {}) { return false; }

  // What is wrong with its fields although each can be read: only the content checker asks.
  virtual void FindMistakes(const FunctionRef<const std::string&>&) const {}

  // A field by its authored name, or null when there is none of that name and kind.
  template <class T>
  const T* Field(std::string_view name) const {
    return static_cast<const T*>(FindField(name, typeid(T)));
  }
  virtual void ShowFields(Json&) const {}      // as they are now, for whoever looks into the running game
  virtual void DescribeFields(Json&) const {}  // what content can write into each

 protected:
  friend class TemplateLoader;
  friend class TemplateCopier;
  virtual void Load(TemplateLoader&) {}
  virtual void CopyFrom(const AuthoredObject&, TemplateCopier&) {}
  virtual const void* FindField(std::string_view, const std::type_info&) const { return nullptr; }
};

}  // namespace engine
