#pragma once

#include <memory>
#include <utility>

#include "game/combat/skills/skill_context.h"
#include "game/core/terms/school.h"

namespace game {

class AffixContext;

// What the player chose for a change of the sequence. Each kind of choice has a record of its own.
struct SequenceAlterationRequiredInputResult {
  virtual ~SequenceAlterationRequiredInputResult() = default;
};
struct SelectSchoolResult : SequenceAlterationRequiredInputResult {
  explicit SelectSchoolResult(game::School school) : School(school) {}
  const game::School School;
};

struct SelectSkillSlotResult : SequenceAlterationRequiredInputResult {
  SelectSkillSlotResult(int skillSlotIndex, SkillContextPtr skillContext)
      : SkillSlotIndex(skillSlotIndex), SkillContext(std::move(skillContext)) {}
  int SkillSlotIndex;
  SkillContextPtr SkillContext;
};
struct SelectAffixSlotResult : SequenceAlterationRequiredInputResult {
  SelectAffixSlotResult(int skillSlotIndex, int affixSlotIndex,
                        std::shared_ptr<game::AffixContext> affixContext)
      : SkillSlotIndex(skillSlotIndex),
        AffixSlotIndex(affixSlotIndex),
        AffixContext(std::move(affixContext)) {}
  const int SkillSlotIndex, AffixSlotIndex;
  const std::shared_ptr<game::AffixContext> AffixContext;
};
struct SelectSkillSwapResult : SequenceAlterationRequiredInputResult {
  SelectSkillSwapResult(SelectSkillSlotResult skill1, SelectSkillSlotResult skill2)
      : Skill1(std::move(skill1)), Skill2(std::move(skill2)) {}
  const SelectSkillSlotResult Skill1, Skill2;
};
struct SelectAffixSwapResult : SequenceAlterationRequiredInputResult {
  SelectAffixSwapResult(SelectAffixSlotResult affix1, SelectAffixSlotResult affix2)
      : Affix1(std::move(affix1)), Affix2(std::move(affix2)) {}
  const SelectAffixSlotResult Affix1, Affix2;
};

// Changes that go through the whole of the player's sequence.
namespace SequenceAlterationEffects {
void SwapSkills(int firstSkillIndex, int secondSkillIndex);
void SwapAffixes(int firstSkillIndex, int firstAffixIndex, int secondSkillIndex, int secondAffixIndex);
}  // namespace SequenceAlterationEffects

}  // namespace game
