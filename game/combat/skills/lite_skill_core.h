#pragma once

#include <vector>

#include "game/combat/effects/effects_origin.h"
#include "game/combat/skills/described_skill.h"

namespace game {

class SkillBehaviour;

// An extra action of an enemy: behaviours that clips or a boss fight call, beside whatever it is casting.
class LiteSkillCore : public DescribedSkill {
 public:
  AUTHORED(DescribedSkill)

  void InitializeWithContext(const SkillContextPtr& context);

  bool CanBeUsed() const { return !_areSkillBehavioursRunning; }
  void Cast();  // at the nearest opponent; nothing while it is still at it

  void OnDisabled() override { _areSkillBehavioursRunning = false; }  // and what ran is gone

 private:
  Ref<FighterEntity> _fighter, _target;
  OriginPtr _effectsOriginExtraData;
  std::vector<Ref<SkillBehaviour>> _skillBehaviours;
  size_t _nextBehaviour = 0;
  uint32_t _step = 0;  // what ended before means nothing to it
  bool _areSkillBehavioursRunning = false;

  void ApplyNextQueuedSkillBehaviours();
};

}  // namespace game
