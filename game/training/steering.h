#pragma once

#include "engine/animation/animator.h"
#include "engine/input/input_action.h"
#include "engine/navigation/nav_agent.h"

namespace game {

// Walks its object: after a leader, if it has one, else where the player's hands point. A thumb that goes
// down on the screen holds a stick, whose middle is there.
class Steering : public engine::Component {
 public:
  AUTHORED(engine::Component, _agent, _animator, _leader, _move)

  void OnPhysicsStep() override;
  void OnUpdate() override;

 private:
  engine::Ref<engine::NavAgent> _agent;
  engine::Ref<engine::Animator> _animator;
  engine::Ref<engine::SceneObject> _leader;
  engine::Ref<engine::InputAction> _move;
};

}  // namespace game
