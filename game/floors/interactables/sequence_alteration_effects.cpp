#include "game/floors/interactables/sequence_alteration_effects.h"

#include "game/combat/runes/affix_core.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"

namespace game {

// Equipping destroys what was there, so both sides get a copy.

void SequenceAlterationEffects::SwapSkills(int firstSkillIndex, int secondSkillIndex) {
  auto& sequence = *CurrentPlayer()->Sequence;
  auto first = sequence.Skills.at(static_cast<size_t>(firstSkillIndex)).SkillContext->Copy(true);
  auto second = sequence.Skills.at(static_cast<size_t>(secondSkillIndex)).SkillContext->Copy(true);
  sequence.EquipSkill(firstSkillIndex, second);
  sequence.EquipSkill(secondSkillIndex, first);
}

void SequenceAlterationEffects::SwapAffixes(int firstSkillIndex, int firstAffixIndex, int secondSkillIndex,
                                            int secondAffixIndex) {
  auto& sequence = *CurrentPlayer()->Sequence;
  auto copyOf = [&](int skillIndex, int affixIndex) {
    const auto& places = sequence.Skills.at(static_cast<size_t>(skillIndex)).AffixSlots;
    return places.at(static_cast<size_t>(affixIndex)).AffixContext->Copy(true);
  };
  auto first = copyOf(firstSkillIndex, firstAffixIndex), second = copyOf(secondSkillIndex, secondAffixIndex);
  sequence.EquipAffix(firstSkillIndex, firstAffixIndex, second);
  sequence.EquipAffix(secondSkillIndex, secondAffixIndex, first);
}

}  // namespace game
