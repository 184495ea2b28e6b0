#pragma once

#include <type_traits>

namespace engine {

// A callable that is lent for the length of one call: nothing is copied, nothing allocated.
template <class... Args>
class FunctionRef {
 public:
  FunctionRef() = default;  // does nothing
  template <class F>
    requires(std::is_invocable_v<const F&, Args...> && !std::is_same_v<F, FunctionRef>)
  FunctionRef(const F& function)
      : _function(&function),
        _call([](const void* lent, Args... args) { (*static_cast<const F*>(lent))(args...); }) {}

  void operator()(Args... args) const {
    if (_call) _call(_function, args...);
  }

 private:
  const void* _function = nullptr;
  void (*_call)(const void*, Args...) = nullptr;
};

}  // namespace engine
