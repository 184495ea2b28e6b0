#pragma once

#include <array>
#include <functional>
#include <string>

#include "engine/animation/animator.h"
#include "game/core/terms/fighter_direction_type.h"
#include "game/fighters/feedback/fx_types.h"

namespace engine {
class Material;
}

namespace game {

struct AttributeChange;
class FighterEntity;

// Plays what a fighter does, on its body and on its weapon, and passes on what the clips say of a skill.
class FighterAnimationsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _fighterAnimator, _fighterTrailPrefab)

  void Initialize();  // once the fighter has its weapon

  // A blank name plays nothing there.
  void PlayAnimation(const std::string& fighterAnimationName, const std::string& weaponAnimationName,
                     bool resetCallbacks, bool playWhenDead = false);
  void TriggerAnimationEvent(const std::string& fighterEventName, const std::string& weaponEventName);
  // Of both. "AttackSpeed" counts as a part of the fighter's own, which may change meanwhile.
  void SetAnimatorParameter(const std::string& name, float value);
  void SetSprintState(bool isSprinting);  // the weapon is put away
  void SwitchCharacterAnimator(Ref<engine::AnimatorController> controller);
  float GetAnimatorCurrentAnimationLength() const;
  Ref<engine::AnimatorController> BodyController() const;
  bool IsIdling() const;  // its body stands or walks, and does nothing else
  void UpdateVelocityAndDirection();

  // More time for an effect that shows already is added to what is left.
  void AddEffectTime(GraphicEffectType effectType, float time, bool applyOnWeapon);
  void RemoveEffect(GraphicEffectType effectType);
  // Shows until whoever holds it lets it go, whatever others add and remove meanwhile.
  void HoldEffect(GraphicEffectType effectType, bool applyOnWeapon);
  void LetGoOfEffect(GraphicEffectType effectType);

  void TurnToTarget();
  void TurnToSkillTarget();
  void TurnToDirection(FighterDirectionType direction, bool instant);
  void CreateTrail();

  // What the clips of a skill call. Another animation drops them.
  std::function<void()> OnStopTrackingTargetCallback, OnStartAllBehavioursCallback, OnAnimationEndedCallback;
  std::function<void(int index)> OnStartBehaviourCallback;
  void ResetCallbacks();
  void OnStopTrackingTarget() { Call(OnStopTrackingTargetCallback); }
  void OnStartAllBehaviours() { Call(OnStartAllBehavioursCallback); }
  void OnAnimationEnded() { Call(OnAnimationEndedCallback); }
  void OnStartBehaviour(int index) { Call(OnStartBehaviourCallback, index); }

  const Ref<FighterEntity>& Fighter() const { return _fighter; }

  void OnCreated() override;
  void OnPhysicsStep() override { UpdateVelocityAndDirection(); }
  void OnUpdate() override;

 private:
  Ref<engine::Animator> _fighterAnimator, _weaponAnimator;
  Ref<engine::SceneObject> _fighterTrailPrefab;
  Ref<FighterEntity> _fighter;
  std::array<float, 2> _timeByEffects{};  // above 0 it shows
  std::array<int, 2> _heldEffects{};      // how many hold it
  float _partOfAttackSpeed = 1;

  template <class... Arguments>
  static void Call(std::function<void(Arguments...)> callback,
                   Arguments... arguments) {  // a copy: it may be replaced
    if (callback) callback(arguments...);
  }
  void OnAttackSpeedChanged(const AttributeChange& change);
  void OnWeaponSizeChanged(const AttributeChange& change);
  float& TimeOf(GraphicEffectType effectType);
  int& HoldersOf(GraphicEffectType effectType) { return _heldEffects.at(static_cast<size_t>(effectType)); }
  void ColorEffects(engine::Material& material) const;
  void ToggleEffect(GraphicEffectType effectType, bool on, bool applyOnWeapon);
};

}  // namespace game
