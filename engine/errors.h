#pragma once

#include <fmt/format.h>

#include <stdexcept>
#include <string>
#include <type_traits>

namespace engine {

// The three errors that game code raises on misuse. They end the current hook, routine step or handler,
// are logged and reported there, and the frame goes on.
struct ArgumentInvalid : std::invalid_argument {
  using std::invalid_argument::invalid_argument;
};

struct ArgumentOutOfRange : ArgumentInvalid {
  template <class T>
  ArgumentOutOfRange(std::string parameter, const T& value, const std::string& message = "is out of range")
      : ArgumentInvalid(fmt::format("{} {}: {}", parameter, message, Shown(value))),
        Parameter(std::move(parameter)) {}

  std::string Parameter;

 private:
  template <class T>
  static auto Shown(const T& value) {
    if constexpr (std::is_enum_v<T>)
      return static_cast<long long>(value);
    else
      return value;
  }
};

struct OperationInvalid : std::logic_error {
  using std::logic_error::logic_error;
};

}  // namespace engine
