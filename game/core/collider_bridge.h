#pragma once

#include <functional>

#include "engine/component.h"

namespace game {

// Tells somebody else who enters, stays in and leaves this object's triggers. Each callback replaces the
// last.
class ColliderBridge : public engine::Component {
 public:
  AUTHORED(engine::Component)
  using Callback = std::function<void(engine::Collider& other)>;

  Callback OnTriggerEnterCallback, OnTriggerStayCallback, OnTriggerExitCallback;

  void OnTriggerEnter(engine::Collider& other) override { Call(OnTriggerEnterCallback, other); }
  void OnTriggerStay(engine::Collider& other) override { Call(OnTriggerStayCallback, other); }
  void OnTriggerExit(engine::Collider& other) override { Call(OnTriggerExitCallback, other); }

 private:
  static void Call(Callback callback, engine::Collider& other) {  // a copy: it may be replaced meanwhile
    if (callback) callback(other);
  }
};

}  // namespace game
