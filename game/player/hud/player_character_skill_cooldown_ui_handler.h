#pragma once

#include "engine/component.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// Shows when a skill can be used again, and how often when it has ever been more than once.
class PlayerCharacterSkillCooldownUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _characterSkillCooldownTimerCircle, _characterSkillCooldownTimerContour,
           _chargesParent, _chargesTimerCircle, _chargesText)

  void UpdateCooldown(int maxCharges, int currentCharges, float cooldown, float currentCooldown);

  void OnEnabled() override;

 private:
  Ref<engine::Image> _characterSkillCooldownTimerCircle, _chargesTimerCircle;
  Ref<engine::SceneObject> _characterSkillCooldownTimerContour, _chargesParent;
  Ref<engine::Label> _chargesText;
  bool _hasHadMoreThanOneCharge = false;
};

}  // namespace game
