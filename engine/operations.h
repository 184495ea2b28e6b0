#pragma once

#include <string>
#include <type_traits>
#include <variant>

#include "engine/enum_names.h"

// Operations that content calls by name, from clip events and buttons: with no argument, or one number or
// text.
//
//   OPERATIONS(Component, Open, SetSpeed)
//
// The first argument is the base class, whose own operations count too.

namespace engine {

struct OperationArgument {
  std::variant<std::monostate, int, float, std::string> Value;
};

// Calls a member function with what content gives it; false when the argument does not fit.
template <class Self>
bool CallOperation(Self& self, void (Self::*method)(), const OperationArgument& argument) {
  if (argument.Value.index() != 0) return false;
  (self.*method)();
  return true;
}

template <class Self, class Given>
bool CallOperation(Self& self, void (Self::*method)(Given), const OperationArgument& argument) {
  using Type = std::remove_cvref_t<Given>;
  const auto& value = argument.Value;
  const auto* number = std::get_if<int>(&value);
  const auto* text = std::get_if<std::string>(&value);
  if constexpr (std::is_same_v<Type, std::string>) {
    if (text) return (self.*method)(*text), true;
  } else if constexpr (std::is_enum_v<Type>) {
    auto named = text ? ValueNamed<Type>(*text) : std::optional<Type>();
    if (named || number) return (self.*method)(named ? *named : static_cast<Type>(*number)), true;
  } else {
    if (number) return (self.*method)(static_cast<Type>(*number)), true;
    if (auto* real = std::get_if<float>(&value); real && std::is_floating_point_v<Type>)
      return (self.*method)(static_cast<Type>(*real)), true;
  }
  return false;
}

}  // namespace engine

#define OPERATIONS(Base, ...)                      \
  template <class Visitor>                         \
  void Operations(Visitor& visit) {                \
    this->Base::Operations(visit);                 \
    ENGINE_FOR_EACH(ENGINE_OPERATION, __VA_ARGS__) \
  }
#define ENGINE_OPERATION(method) visit(#method, &std::remove_reference_t<decltype(*this)>::method);
