#pragma once

#include <vector>

#include "game/combat/combat_effect.h"

namespace game {

// A part of a skill: it decides whom its effects act on, and when.
class SkillBehaviour : public engine::Component {
 public:
  AUTHORED(engine::Component)

  Ref<FighterEntity> Fighter;  // the caster; the skill sets it
  std::vector<Ref<CombatEffect>> CombatEffects;

  // Reports its end once, so that the next behaviour may begin. There may be no target.
  virtual void ExecuteBehaviour(Ref<FighterEntity> target, OriginPtr origin, Done onBehaviourEnd) = 0;
};

}  // namespace game
