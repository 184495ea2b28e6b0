#pragma once

namespace game {

// What a run asks of the player, to be tried out in peace.
enum class TrainingOffer {
  None,
  Choices,
  Skill,
  Rune,
  WholeSequence,
  RuneSlot,
  BetterRune,
  BetterSkill,
  Hammer,
  AllBetter,
  School
};

void MakeOffer(TrainingOffer offer);

}  // namespace game
