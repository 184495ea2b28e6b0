#include "game/combat/skills/skill_context.h"

#include "engine/world.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/skills/lite_skill_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"

namespace game {

SkillContext::SkillContext(Ref<FighterEntity> caster, Ref<SkillCore> skill, int scalingLevel,
                           game::SkillType skillType)
    : CombatEffectsApplierContext(caster, CombatEffectsApplierType::Skill, scalingLevel),
      Skill(skill),
      SkillType(skillType) {}

std::shared_ptr<SkillContext> SkillContext::OfOwnSkill(Ref<FighterEntity> caster, Ref<SkillCore> skill,
                                                       int scalingLevel) {
  auto context = std::make_shared<SkillContext>(caster, skill, scalingLevel, SkillType::EnemySkill);
  skill->Owner().SetParent(&caster->Skills->Owner(), engine::Keep::WorldPlace);
  skill->InitializeWithContext(context);
  return context;
}

std::shared_ptr<SkillContext> SkillContext::OfLiteSkill(Ref<FighterEntity> caster, Ref<LiteSkillCore> skill,
                                                        int scalingLevel) {
  auto context = std::make_shared<SkillContext>(caster, nullptr, scalingLevel, SkillType::LiteSkill);
  context->LiteSkill = skill;
  skill->InitializeWithContext(context);
  return context;
}

void SkillContext::InstantiateApplier() {
  auto& skill = engine::Instantiate(Skill->Owner(), &Caster()->Skills->Owner());
  Skill = skill.Find<SkillCore>();
  Skill->InitializeWithContext(shared_from_this());
}

std::shared_ptr<SkillContext> SkillContext::Copy(bool instantiateApplier) const {
  auto copy = std::make_shared<SkillContext>(Caster(), Skill, ScalingLevel(), SkillType);
  if (instantiateApplier) copy->InstantiateApplier();
  return copy;
}

Ref<BiElemSkillCore> SkillContext::BiElemSkillCore() const {
  return dynamic_cast<game::BiElemSkillCore*>(Skill.Get());
}

Ref<ICombatEffectsApplier> SkillContext::Applier() const {
  if (Skill) return Skill;
  return LiteSkill;
}

RarityBaseEnum SkillContext::Rarity() const {
  auto applier = Applier();
  return applier ? applier->Rarity() : RarityBaseEnum::None;
}

std::vector<School> SkillContext::ScalingSchools() const {
  auto biElem = SkillType == SkillType::BiElem ? BiElemSkillCore() : nullptr;
  return biElem ? biElem->Schools() : std::vector{School::None};
}

std::string SkillContext::GetDescription(Ref<FighterEntity> fighter) const {
  if (SkillType == SkillType::LiteSkill) return LiteSkill->GetDescription(fighter);
  return DescriptionUtils::InsertStatuses(CombatEffectsApplierContext::GetDescription(fighter),
                                          Skill->GetLinkedStatuses(fighter), true);
}

Ref<engine::SceneObject> SkillContext::ApplierObject() const {
  return Skill ? &Skill->Owner() : LiteSkill ? &LiteSkill->Owner() : nullptr;
}

}  // namespace game
