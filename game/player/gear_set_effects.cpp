#include "game/player/gear_set_effects.h"

#include <algorithm>
#include <set>

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ConvergerGearSetStatusEffect);
REGISTER_TYPE(ElementalConjurerStatusEffect);
REGISTER_TYPE(MasterOfElementsStatusEffect);
REGISTER_TYPE(ReduceCharacterSkillCooldownStatusEffect);

namespace {

std::set<School> SchoolsOf(const SkillSlot& slot) {
  std::set<School> schools;
  for (const auto& affix : slot.AffixSlots)
    if (affix.AffixContext) schools.insert(affix.AffixContext->AffixConfig->School());
  return schools;
}

}  // namespace

LastingStatusEffect::Undo CastDamageStatusEffect::Change(FighterEntity& target, const StatusContextPtr&,
                                                         const OriginPtr& origin) {
  auto skill = target.CurrentlyUsedSkill;
  auto sequence = Managers::Player->Player()->Sequence;
  auto slot = std::ranges::find_if(sequence->Skills, [&](const SkillSlot& candidate) {
    return skill && candidate.SkillContext && candidate.SkillContext->Skill->Id() == skill->Id();
  });
  if (slot == sequence->Skills.end()) return {};
  auto factors = Factors(*slot, *sequence, *origin);
  skill->PostSkillEndBehaviour += {this, &CastDamageStatusEffect::OnSkillEnd};
  for (const auto& factor : factors)
    target.Attributes.AddToMultiplicativeModifiers(*factor.Attribute, factor.Value,
                                                   ModifierLifetime::Temporary);
  return [=, this](FighterEntity& fighter) {
    if (skill) skill->PostSkillEndBehaviour -= {this, &CastDamageStatusEffect::OnSkillEnd};
    for (const auto& factor : factors)
      fighter.Attributes.AddToMultiplicativeModifiers(*factor.Attribute, -factor.Value,
                                                      ModifierLifetime::Temporary);
  };
}

std::vector<CastDamageStatusEffect::Factor> ConvergerGearSetStatusEffect::Factors(
    const SkillSlot& slot, const PlayerSequenceHandler&, const EffectsOriginExtraData& origin) const {
  auto schools = SchoolsOf(slot);
  auto catalogue = Managers::Player->PlayerBiElemConfigs();
  std::vector<Factor> factors;
  for (School school : schools) {
    bool converges = std::ranges::any_of(
        schools, [&](School other) { return catalogue->AreSchoolsConverging(school, other); });
    if (!converges) continue;
    if (factors.empty())
      factors.push_back({&AttributeType::PhysicalDamage, _physicalDamageIncrease.Scaled(origin)});
    if (auto* attribute = AttributeType::GetSchoolDamageBonusAttributeFromSchool(school))
      factors.push_back({attribute, _schoolDamageIncrease.Scaled(origin)});
  }
  return factors;
}

std::vector<CastDamageStatusEffect::Factor> ElementalConjurerStatusEffect::Factors(
    const SkillSlot& slot, const PlayerSequenceHandler&, const EffectsOriginExtraData& origin) const {
  if (SchoolsOf(slot).size() != 1) return {};
  return {{&AttributeType::MagicDamage, _damageIncrease.Scaled(origin)}};
}

std::vector<CastDamageStatusEffect::Factor> MasterOfElementsStatusEffect::Factors(
    const SkillSlot&, const PlayerSequenceHandler& sequence, const EffectsOriginExtraData& origin) const {
  std::set<School> schools;
  for (const auto& slot : sequence.Skills) schools.merge(SchoolsOf(slot));
  float factor = (_overallDamageIncrease.Scaled(origin) - 1) * static_cast<float>(schools.size()) + 1;
  return {{&AttributeType::PhysicalDamage, factor}, {&AttributeType::MagicDamage, factor}};
}

void ReduceCharacterSkillCooldownStatusEffect::ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&,
                                                           const OriginPtr& origin) {
  Managers::Player->Player()->ReduceCharacterSkillCurrentCooldown(_reductionAmount.Scaled(*origin));
}

}  // namespace game
