#include "game/combat/skills/lite_skill_core.h"

#include "engine/guid.h"
#include "engine/template.h"
#include "game/combat/skills/skill_behaviour.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LiteSkillCore);

void LiteSkillCore::InitializeWithContext(const SkillContextPtr& context) {
  _fighter = context->Caster();
  for (auto* behaviour : Owner().FindAll<SkillBehaviour>(Include::Active)) {
    behaviour->Fighter = _fighter;
    _skillBehaviours.push_back(behaviour);
  }
  _effectsOriginExtraData = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{context});
}

void LiteSkillCore::Cast() {
  if (std::exchange(_areSkillBehavioursRunning, true)) return;
  _target =
      TargetSelectionUtils::TryGetTarget(_fighter->Torso(), _fighter->Team, 0, 99, LineOfSightType::None);
  _effectsOriginExtraData->UpdateEffectsOrigin(_fighter->Attributes.GetSnapshot(), NewGuid());
  _nextBehaviour = 0;
  ApplyNextQueuedSkillBehaviours();
}

void LiteSkillCore::ApplyNextQueuedSkillBehaviours() {
  if (_nextBehaviour == _skillBehaviours.size()) {
    _areSkillBehavioursRunning = false;
    return;
  }
  Ref<SkillBehaviour> behaviour = _skillBehaviours[_nextBehaviour++];
  Done goOn = [self = Ref(this), step = ++_step] {
    if (self && self->_areSkillBehavioursRunning && self->_step == step)
      self->ApplyNextQueuedSkillBehaviours();
  };
  SkillBehaviour::Execute(behaviour, _target, _effectsOriginExtraData, goOn);
}

}  // namespace game
