#include "game/player/player_collision_trigger.h"

#include "engine/template.h"
#include "game/player/player_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerCollisionTrigger);

void PlayerCollisionTrigger::OnCreated() {
  for (const auto& component : Owner().Components())
    if (auto* collider = dynamic_cast<Collider*>(component.get())) {
      collider->SetEnabled(true);
      _triggers.push_back(collider);
    }
}

void PlayerCollisionTrigger::OnTriggerEnter(Collider& collider) {
  if (!collider.Owner().FindInParents<PlayerEntity>()) return;
  OnTriggerEnterBehaviour.Invoke();
  if (_canBeRepeated) return;
  for (const auto& trigger : _triggers) trigger->SetEnabled(false);
}

void PlayerCollisionTrigger::OnTriggerExit(Collider& collider) {
  if (collider.Owner().FindInParents<PlayerEntity>()) OnTriggerExitBehaviour.Invoke();
}

void PlayerCollisionTrigger::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!Find<Collider>()) tell("there is no collider beside it: nobody could set it off");
}

}  // namespace game
