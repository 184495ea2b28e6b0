#pragma once

#include "game/combat/effects/applier_context.h"
#include "game/core/terms/skill_types.h"

namespace game {

class BiElemSkillCore;
class LiteSkillCore;
class SkillCore;

// A skill that somebody has.
class SkillContext : public CombatEffectsApplierContext, public std::enable_shared_from_this<SkillContext> {
 public:
  // Of a template, for whoever may get it. It can't be cast before its applier is instantiated.
  SkillContext(Ref<FighterEntity> caster, Ref<SkillCore> skill, int scalingLevel, game::SkillType skillType);

  // Skills that stand below their fighter already.
  static std::shared_ptr<SkillContext> OfOwnSkill(Ref<FighterEntity> caster, Ref<SkillCore> skill,
                                                  int scalingLevel);
  static std::shared_ptr<SkillContext> OfLiteSkill(Ref<FighterEntity> caster, Ref<LiteSkillCore> skill,
                                                   int scalingLevel);

  void InstantiateApplier();  // a copy of the template, below the caster's skills
  std::shared_ptr<SkillContext> Copy(bool instantiateApplier) const;

  Ref<SkillCore> Skill;  // the template until it is instantiated
  Ref<LiteSkillCore> LiteSkill;
  game::SkillType SkillType;
  Ref<game::BiElemSkillCore> BiElemSkillCore() const;  // when it is one

  Ref<ICombatEffectsApplier> Applier() const override;
  RarityBaseEnum Rarity() const override;
  std::string GetDescription(Ref<FighterEntity> fighter) const override;
  std::vector<School> ScalingSchools() const override;

 protected:
  Ref<engine::SceneObject> ApplierObject() const override;
};
using SkillContextPtr = std::shared_ptr<SkillContext>;

}  // namespace game
