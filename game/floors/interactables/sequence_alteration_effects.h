#pragma once

#include "game/combat/school.h"

namespace game {

// What the player chose for a change of the sequence. Each kind of choice has a record of its own.
struct SequenceAlterationRequiredInputResult {
  virtual ~SequenceAlterationRequiredInputResult() = default;
};
struct SelectSchoolResult : SequenceAlterationRequiredInputResult {
  explicit SelectSchoolResult(game::School school) : School(school) {}
  const game::School School;
};

// Changes that go through the whole of the player's sequence.
namespace SequenceAlterationEffects {
void SwapSkills(int firstSkillIndex, int secondSkillIndex);
void SwapAffixes(int firstSkillIndex, int firstAffixIndex, int secondSkillIndex, int secondAffixIndex);
}  // namespace SequenceAlterationEffects

}  // namespace game
