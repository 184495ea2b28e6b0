#pragma once

// Shows the fields of authored types: their values to whoever looks into the running game, and what can stand
// in them to whoever writes content. Part of template.h.

#include <optional>

#include "engine/assets.h"
#include "engine/enum_names.h"
#include "engine/ordered_map.h"

namespace engine {

template <class T>
concept Record = requires(T& value, void (&visitor)(const char*, ...)) { value.Fields(visitor); };

void ShowValue(bool value, Json& shown);
void ShowValue(double value, Json& shown);
void ShowValue(int64_t value, Json& shown);
void ShowValue(std::string_view value, Json& shown);
void ShowValue(Vec2 value, Json& shown);
void ShowValue(Color value, Json& shown);
void ShowValue(const Object* value, Json& shown);  // its name
Json& NewEntry(Json& list);
Json& NewEntry(Json& record, std::string_view name);

class FieldShower {
 public:
  explicit FieldShower(Json& record) : _record(record) {}

  template <class T>
  void operator()(const char* name, const T& field) {
    Show(field, NewEntry(_record, name));
  }

  template <class T>
  static void Show(const T& value, Json& shown) {
    if constexpr (std::is_same_v<T, bool>) {
      ShowValue(value, shown);
    } else if constexpr (std::is_integral_v<T>) {
      ShowValue(static_cast<int64_t>(value), shown);
    } else if constexpr (std::is_floating_point_v<T>) {
      ShowValue(static_cast<double>(value), shown);
    } else if constexpr (std::is_enum_v<T>) {
      ShowValue(NameOf(value), shown);
    } else if constexpr (Record<T>) {
      FieldShower fields(shown);
      const_cast<T&>(value).Fields(fields);
    } else if constexpr (requires { ShowValue(value, shown); }) {
      ShowValue(value, shown);
    }
  }
  template <class T>
  static void Show(const Ref<T>& value, Json& shown) {
    ShowValue(dynamic_cast<const Object*>(value.Get()), shown);
  }
  template <class T>
  static void Show(const AssetRef<T>& value, Json& shown) {
    ShowValue(value.Key(), shown);
  }
  template <class T>
  static void Show(const std::vector<T>& value, Json& shown) {
    for (const auto& entry : value) Show<T>(entry, NewEntry(shown));
  }
  template <class Key, class Value, class Hash, class Equal>
  static void Show(const OrderedMap<Key, Value, Hash, Equal>& value, Json& shown) {
    for (const auto& [key, entry] : value) {
      if constexpr (std::is_enum_v<Key>)
        Show(entry, NewEntry(shown, NameOf(key)));
      else
        Show(entry, NewEntry(shown, key));
    }
  }

 private:
  Json& _record;
};

// "Sprite" for a Sprite, and for whatever refers to one.
std::string KindName(const std::type_info& type);
std::string OneOf(const std::vector<std::string_view>& names);
void AddKind(const std::string& kind, Json& shownDefault);  // "number, otherwise 2.5"

// Makes a record of the form that content has. In the place of each value stands what can be written there.
class FieldDescriber {
 public:
  explicit FieldDescriber(Json& record) : _record(record) {}

  template <class T>
  void operator()(const char* name, const T& field) {
    Describe(field, NewEntry(_record, name));
  }

 private:
  Json& _record;

  template <class T>
  static void Describe(const T& value, Json& told) {
    if constexpr (Record<T>) {
      FieldDescriber fields(told);
      const_cast<T&>(value).Fields(fields);
    } else {
      FieldShower::Show(value, told);
      AddKind(KindOf<T>(), told);
    }
  }
  template <class T>
  static void Describe(const std::optional<T>& value, Json& told) {
    Describe(value.value_or(T()), told);
  }
  template <class T>
  static void Describe(const std::vector<T>&, Json& told) {
    Describe(T(), NewEntry(told));
  }
  template <class Key, class Value, class Hash, class Equal>
  static void Describe(const OrderedMap<Key, Value, Hash, Equal>&, Json& told) {
    Describe(Value(), NewEntry(told, KindOf<Key>()));
  }

  template <class T>
  static std::string KindOf() {
    if constexpr (std::is_same_v<T, bool>)
      return "true or false";
    else if constexpr (std::is_enum_v<T>)
      return OneOf(enum_names::Table<T>());
    else if constexpr (std::is_integral_v<T>)
      return "whole number";
    else if constexpr (std::is_floating_point_v<T>)
      return "number";
    else if constexpr (std::is_same_v<T, std::string>)
      return "text";
    else
      return KindName(typeid(T));
  }
};

}  // namespace engine
