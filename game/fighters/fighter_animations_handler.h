#pragma once

#include <functional>
#include <string>

#include "engine/animation/animator.h"
#include "game/combat/fx_manager.h"
#include "game/fighters/fighter_direction_type.h"

namespace game {

class FighterEntity;

// Plays what a fighter does, on its body and on its weapon, and passes on what the clips say of a skill.
class FighterAnimationsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void Initialize();  // once the fighter has its weapon

  // A blank name plays nothing there.
  void PlayAnimation(const std::string& fighterAnimationName, const std::string& weaponAnimationName,
                     bool resetCallbacks, bool playWhenDead = false);
  void TriggerAnimationEvent(const std::string& fighterEventName, const std::string& weaponEventName);
  void SetAnimatorParameter(const std::string& name, float value);
  void SetSprintState(bool isSprinting);
  void SwitchCharacterAnimator(Ref<engine::AnimatorController> controller);
  float GetAnimatorCurrentAnimationLength() const;
  void UpdateVelocityAndDirection();

  void AddEffectTime(GraphicEffectType effectType, float time, bool applyOnWeapon);
  void RemoveEffect(GraphicEffectType effectType);

  void TurnToTarget();
  void TurnToSkillTarget();
  void TurnToDirection(FighterDirectionType direction, bool instant);
  void CreateTrail();

  // What the clips of a skill call. Another animation drops them.
  std::function<void()> OnStopTrackingTargetCallback, OnStartAllBehavioursCallback, OnAnimationEndedCallback;
  std::function<void(int index)> OnStartBehaviourCallback;
  void ResetCallbacks();
};

}  // namespace game
