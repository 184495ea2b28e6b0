#pragma once

#include <vector>

#include "engine/event.h"
#include "engine/physics/collider.h"
#include "game/core/engine_types.h"

namespace game {

// An area of a room that only the player sets off: once, or each time.
class PlayerCollisionTrigger : public engine::Component {
 public:
  AUTHORED(engine::Component, _canBeRepeated)

  engine::SafeAction<> OnTriggerEnterBehaviour, OnTriggerExitBehaviour;

  void OnCreated() override;
  void OnTriggerEnter(engine::Collider& collider) override;
  void OnTriggerExit(engine::Collider& collider) override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  bool _canBeRepeated = false;

 private:
  std::vector<Ref<engine::Collider>> _triggers;  // all on its object
};

}  // namespace game
