#include "game/fighters/fighter_skills_handler.h"

#include "engine/template.h"
#include "game/combat/skills/lite_skill_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/scenes/collider_bridge.h"
#include "game/fighters/fighter_entity.h"

namespace game {

REGISTER_TYPE(FighterSkillsHandler);

void FighterSkillsHandler::OnCreated() {
  Ref<FighterEntity> fighter = Owner().FindInParents<FighterEntity>();
  for (auto* skill : Owner().FindAll<SkillCore>(engine::Include::Active))
    Skills.push_back(SkillContext::OfOwnSkill(fighter, skill, fighter->ScalingLevel));
  for (const auto& parent : _hitBoxCollidersParent)
    for (auto* collider : parent->FindAll<ColliderBridge>()) HitBoxColliders.push_back(collider);
  for (auto* skill : Owner().FindAll<LiteSkillCore>(engine::Include::Active))
    LiteSkills.push_back(SkillContext::OfLiteSkill(fighter, skill, fighter->ScalingLevel));
}

}  // namespace game
