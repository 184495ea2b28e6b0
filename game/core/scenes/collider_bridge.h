#pragma once

#include <functional>

#include "engine/component.h"

namespace game {

// Tells whoever asks what touches its object's trigger. There is one listener at a time: the next one takes
// its place.
class ColliderBridge : public engine::Component {
 public:
  AUTHORED(engine::Component)
  using Callback = std::function<void(engine::Collider&)>;
  Callback OnTriggerEnterCallback, OnTriggerStayCallback, OnTriggerExitCallback;

  void OnTriggerEnter(engine::Collider& other) override { Tell(OnTriggerEnterCallback, other); }
  void OnTriggerStay(engine::Collider& other) override { Tell(OnTriggerStayCallback, other); }
  void OnTriggerExit(engine::Collider& other) override { Tell(OnTriggerExitCallback, other); }

 private:
  static void Tell(Callback callback, engine::Collider& other) {  // a copy: it may name its successor
    if (callback) callback(other);
  }
};

}  // namespace game
