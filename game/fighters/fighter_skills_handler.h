#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "game/combat/skills/skill_context.h"

namespace game {

class ColliderBridge;

// The skills that a fighter has, and the colliders that they hit with.
class FighterSkillsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _hitBoxCollidersParent)

  std::vector<SkillContextPtr> Skills, LiteSkills;
  std::vector<Ref<ColliderBridge>> HitBoxColliders;
  engine::SafeAction<const SkillContextPtr&> OnSkillEquipped, OnSkillUnequipped;

  void OnCreated() override;

 private:
  std::vector<Ref<engine::SceneObject>> _hitBoxCollidersParent;
};

}  // namespace game
