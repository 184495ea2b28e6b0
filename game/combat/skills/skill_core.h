#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/event.h"
#include "game/combat/effects/effects_origin.h"
#include "game/combat/skills/described_skill.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/fight/target_selection.h"
#include "game/fighters/fighter_authorizers.h"
#include "game/fighters/graphics_height.h"

namespace engine {
class AnimatorController;
}

namespace game {

class SkillBehaviour;
class StatusCore;
struct HitDescription;

// A skill and its cast: it aims, keeps its caster from other things, plays the animation, lets its behaviours
// run one after another, and gives the caster back when both they and the recovery are over.
class SkillCore : public DescribedSkill {
 public:
  enum class SkillModifiers { None = 0, StatusOnCaster = 1 };

  AUTHORED(DescribedSkill, _hitType, _fighterAnimationName, _weaponAnimationName, _recoveryTime,
           _startBehavioursInstantly, _startRecoveryAfterBehavioursEnded, _delayCast, _delayCastTime,
           _showOutlineOnCast, _showOutlineOnWeapon, _removeOutlinePhase, _autoTarget,
           _autoTargetCasterGraphicsHeight, _trackTargetDuringCast, _capTrackingRotationSpeed,
           _targetTrackingRotationalSpeed, _canBeFreeAimed, MinDistanceToTarget, MaxDistanceToTarget,
           LineOfSightType, _canMoveDuringWindUp, _canMoveDuringSkill, _canMoveDuringDuringRecovery,
           _linkedStatus, _skillModifier, _statusCondition, _modifiedFighterAnimationName,
           _modifiedWeaponAnimationName, _modifiedCanMoveDuringWindUp, _modifiedCanMoveDuringSkill,
           _modifiedCanMoveDuringDuringRecovery, _baseBehaviours, _modifiedBehaviours)

  float MinDistanceToTarget = 0, MaxDistanceToTarget = 0;  // from torso to torso; below 0 is no bound
  game::LineOfSightType LineOfSightType = game::LineOfSightType::None;

  LootChoiceKind LootChoice() const override { return LootChoiceKind::Skill; }
  std::vector<Ref<StatusCore>> GetLinkedStatuses(Ref<FighterEntity> fighter) const;
  SkillHitType HitType() const { return _hitType; }

  void InitializeWithContext(const SkillContextPtr& context);
  const SkillContextPtr& Context() const { return _context; }

  bool IsCastingAllowed() const;
  bool CanBeUsed() const;
  bool CanBeUsed(Vec2 preferredDirection, SkillTargetingType targetingType) const;
  bool IsInRange() const;
  bool CanTarget(const Ref<FighterEntity>& target) const;
  Ref<FighterEntity> TryGetTarget(Vec2 direction, std::span<const float> angles = {}) const;

  bool Cast();  // where the caster looks
  bool TryCast(Vec2 preferredDirection, SkillTargetingType targetingType);
  void CancelSkill();

  const Ref<FighterEntity>& Target() const { return _target; }  // that it is locked on
  bool HasRecovered() const;  // its caster can do other things, though it may not be over
  bool IsCasting() const { return _cast != nullptr; }

  bool TriggeredCrit = false;  // by a hit of this cast

  // Affixes and statuses react here: before a cast, on each of its hits, and when it ends, also by
  // interruption.
  engine::SafeAction<Ref<FighterEntity>, Ref<FighterEntity>, const OriginPtr&> PreSkillStartBehaviour;
  engine::SafeAction<Ref<FighterEntity>, Ref<FighterEntity>, const std::shared_ptr<const HitDescription>&,
                     const OriginPtr&>
      OnSkillHitBehaviour;
  engine::SafeAction<Ref<FighterEntity>, const OriginPtr&> PostSkillEndBehaviour;

  void OnDisabled() override { CancelSkill(); }
  // For the content checker: whether the clip that it plays on such a body goes on with the cast.
  void CheckItsClip(const engine::AnimatorController& body,
                    const engine::FunctionRef<const std::string&>& tell) const;

  // Copies of the same skill are equal.
  friend bool operator==(const SkillCore& a, const SkillCore& b) { return a.Id() == b.Id(); }

 protected:
  virtual std::string FighterAnimationName() const {
    return _isModified ? _modifiedFighterAnimationName : _fighterAnimationName;
  }
  virtual std::string WeaponAnimationName() const {
    return _isModified ? _modifiedWeaponAnimationName : _weaponAnimationName;
  }
  // After this many seconds a cast that the clip forgot goes on by itself; 0 is never.
  virtual float CompletionFallbackDelay() const { return 0; }

 private:
  SkillHitType _hitType = SkillHitType::Heavy;
  std::string _fighterAnimationName, _weaponAnimationName = "Skill1";
  float _recoveryTime = 0;                          // in seconds, at an attack speed of 100
  bool _startBehavioursInstantly = true;            // else clip events start them
  bool _startRecoveryAfterBehavioursEnded = false;  // else a clip event starts it
  bool _delayCast = false;
  float _delayCastTime = 0.3f;
  bool _showOutlineOnCast = false, _showOutlineOnWeapon = false;
  SkillPhase _removeOutlinePhase = SkillPhase::AnimationCompleted;
  bool _autoTarget = false;
  GraphicsHeight _autoTargetCasterGraphicsHeight = GraphicsHeight::Torso;
  bool _trackTargetDuringCast = false, _capTrackingRotationSpeed = false;
  float _targetTrackingRotationalSpeed = 30;  // degrees in a second
  bool _canBeFreeAimed = false;               // also without a target in range
  bool _canMoveDuringWindUp = false, _canMoveDuringSkill = false, _canMoveDuringDuringRecovery = false;
  std::vector<StatusPicker> _linkedStatus;  // that the description names

  // With a status on its caster a skill can have another form.
  SkillModifiers _skillModifier = SkillModifiers::None;
  engine::AssetRef<StatusCore> _statusCondition;
  std::string _modifiedFighterAnimationName, _modifiedWeaponAnimationName;
  bool _modifiedCanMoveDuringWindUp = false, _modifiedCanMoveDuringSkill = false,
       _modifiedCanMoveDuringDuringRecovery = false;
  std::vector<Ref<SkillBehaviour>> _baseBehaviours, _modifiedBehaviours;

  SkillContextPtr _context;
  Ref<FighterEntity> _fighter, _target;
  OriginPtr _origin;  // one for all casts, refreshed by each
  std::vector<Ref<SkillBehaviour>> _skillBehaviours;
  std::vector<Ref<SkillBehaviour>> _ownBehaviours;  // that stand below it
  bool _isModified = false;

  // What comes late, from a clip, an effect or a delay, knows its cast by a handle, and means nothing once
  // that is over.
  struct RunningCast;
  using CastHandle = std::weak_ptr<RunningCast>;
  std::shared_ptr<RunningCast> _cast;  // null when it isn't cast
  bool IsCurrent(const CastHandle& cast) const { return _cast && cast.lock() == _cast; }

  bool TryCast(Vec2 preferredDirection, std::span<const float> angles);
  bool IsUninterruptible() const;
  bool CanMove(bool usual, bool modified) const { return _isModified ? modified : usual; }
  void ChooseForm();
  void Face(Vec2 preferredDirection);
  bool IsWhatCasterDoes() const;
  void AllowMovement(bool isAllowed);
  void ReleaseCaster(std::shared_ptr<RunningCast> cast);
  void RemoveOutlineAt(SkillPhase phase);
  void RemoveOutline();

  void StartAnimation();
  Routine StartAnimationLater(CastHandle cast);
  Routine TrackTarget(CastHandle cast);
  Routine GoOnWhenIdling(CastHandle cast);
  Routine FallBack(CastHandle cast);
  bool WaitsForItsClip() const;
  void GoOnWithoutItsClip();
  template <class... Arguments>
  std::function<void(Arguments...)> InThisCast(void (SkillCore::*step)(Arguments...));

  void QueueAllSkillBehaviours();
  void QueueSkillBehaviour(int index);
  void WorkQueue();
  void ApplyNextQueuedSkillBehaviours();
  void SkillAnimationFinished();
  Routine Recover(CastHandle cast);
  void SkillCompleted();
  void CheckIfSkillIsFinished();
  void StopTargetTracking();
  void TellBehaviours(void (SkillBehaviour::*what)(const Ref<FighterEntity>& target));
};

}  // namespace game
