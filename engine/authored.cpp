#include "engine/authored.h"

#include <cmath>
#include <cstdlib>
#include <map>
#include <nlohmann/json.hpp>

#include "engine/errors.h"

namespace engine {

bool AuthoredValue::IsNull() const { return _json->is_null(); }
bool AuthoredValue::IsNumber() const { return _json->is_number(); }
bool AuthoredValue::IsText() const { return _json->is_string(); }
bool AuthoredValue::IsList() const { return _json->is_array(); }
bool AuthoredValue::IsRecord() const { return _json->is_object(); }

void AuthoredValue::Expected(const char* kind) const {
  std::string shown = _json->dump();
  if (shown.size() > 40) shown = shown.substr(0, 40) + "...";
  throw ContentError(fmt::format("expected {}, found {}", kind, shown));
}

bool AuthoredValue::Bool() const {
  if (!_json->is_boolean()) Expected("true or false");
  return _json->get<bool>();
}

double AuthoredValue::Number() const {
  if (!IsNumber()) Expected("a number");
  return _json->get<double>();
}

int64_t AuthoredValue::Integer(int64_t min, int64_t max) const {
  if (!IsNumber() || (_json->is_number_float() && std::trunc(Number()) != Number()))
    Expected("a whole number");
  double value = Number();
  if (value < static_cast<double>(min) || value > static_cast<double>(max)) Expected("a smaller number");
  return _json->get<int64_t>();
}

const std::string& AuthoredValue::Text() const {
  if (!IsText()) Expected("a text");
  return _json->get_ref<const std::string&>();
}

size_t AuthoredValue::Size() const { return _json->size(); }

AuthoredValue AuthoredValue::At(size_t index) const {
  return AuthoredValue(IsRecord() ? _json->get_ref<const Json::object_t&>().begin()[index].second
                                  : _json->at(index));
}

const std::string& AuthoredValue::KeyAt(size_t index) const {
  return _json->get_ref<const Json::object_t&>().begin()[index].first;
}

std::optional<AuthoredValue> AuthoredValue::Find(std::string_view key) const {
  if (IsRecord())
    for (const auto& [name, value] : _json->get_ref<const Json::object_t&>())
      if (name == key) return AuthoredValue(value);
  return {};
}

namespace {
struct Types {
  std::map<std::string_view, AuthoredType> byName;
  std::map<std::type_index, const AuthoredType*> byClass;

  static Types& Instance() {
    static Types types;
    return types;
  }
};
}  // namespace

const AuthoredType& AuthoredType::Add(const AuthoredType& type) {
  auto [entry, isNew] = Types::Instance().byName.emplace(type.Name, type);
  if (!isNew) {  // before main: there is nobody to catch an error
    fmt::print(stderr, "two types are registered as {}\n", type.Name);
    std::abort();
  }
  return *(Types::Instance().byClass[type.Class] = &entry->second);
}

const AuthoredType& AuthoredType::Named(std::string_view name) {
  auto& types = Types::Instance().byName;
  auto type = types.find(name);
  if (type == types.end()) throw ContentError(fmt::format("there is no type '{}'", name));
  return type->second;
}

const AuthoredType& AuthoredType::Of(std::type_index type) {
  auto& types = Types::Instance().byClass;
  auto found = types.find(type);
  if (found == types.end()) throw OperationInvalid(fmt::format("{} is not registered", type.name()));
  return *found->second;
}

std::vector<const AuthoredType*> AuthoredType::All() {
  std::vector<const AuthoredType*> all;
  for (const auto& [name, type] : Types::Instance().byName) all.push_back(&type);
  return all;
}

const AuthoredType& AuthoredObject::Type() const { return AuthoredType::Of(typeid(*this)); }

}  // namespace engine
