#pragma once

#include <stdexcept>

namespace engine {

// The parts of the engine that a running game has one of. Tests make a new one for each game they start.
template <class T>
class Single {
 public:
  static T& Current() {
    if (!_current) throw std::logic_error("the game is not running");
    return static_cast<T&>(*_current);
  }
  static bool Exists() { return _current; }

 protected:
  Single() : _outer(_current) { _current = this; }
  ~Single() { _current = _outer; }

 private:
  static inline Single* _current = nullptr;
  Single* _outer;
};

}  // namespace engine
