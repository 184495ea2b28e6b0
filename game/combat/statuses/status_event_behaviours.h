#pragma once

#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_behaviour.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/fighter_entity.h"

// Behaviours that react to blows, deaths and shots.

namespace game {

// Reacts to the skills that the target of its status has, also to those that it gets later.
class SkillStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour)

 protected:
  void WatchSkills();
  virtual void Watch(SkillCore& skill) = 0;  // adds reactions with the skill as their source

 private:
  void RegisterOnSkill(const SkillContextPtr& skill);
  void UnregisterFromSkill(const SkillContextPtr& skill);
};

// After each hit its effects end at once, so that lasting ones make no sense there. With AllDamage they end
// with the status.
class ApplyOnDamageDealtStatusBehaviour : public SkillStatusBehaviour {
 public:
  enum class DamageSource {
    Hit = 0,  // by a skill
    AllDamage = 1
  };
  enum class TargetType { StatusTarget = 0, DamageReceiver = 1 };
  AUTHORED(SkillStatusBehaviour, _damageSource, _firstHitOnly, _requiresCrit, _target, _filterSchool,
           _validSchools, _validChannels)

  void StopBehaviour() override;
  void ResetBehaviour() override;

 protected:
  Routine ExecuteBehaviour() override;
  void Watch(SkillCore& skill) override;

 private:
  DamageSource _damageSource = DamageSource::Hit;
  bool _firstHitOnly = false;  // of each cast
  bool _requiresCrit = false;
  TargetType _target = TargetType::StatusTarget;
  bool _filterSchool = false;
  std::vector<School> _validSchools;
  std::vector<DamageChannel> _validChannels{DamageChannel::BasicDamage, DamageChannel::RecursiveDamage};

  bool _hasAlreadyTriggered = false;

  void ResetFirstHit(Ref<FighterEntity> caster, Ref<FighterEntity> target, const OriginPtr& origin);
  void ApplyEffectsOnHit(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                         const std::shared_ptr<const HitDescription>& hit, const OriginPtr& origin);
  void ApplyEffectsOnDamageDealt(const LandedDamage& damage);
  bool IsWanted(bool isCritical, const std::vector<School>& schools, DamageChannel channel) const;
  const Ref<FighterEntity>& Chosen(const Ref<FighterEntity>& damaged) const;
};

class ApplyOnDamageReceivedStatusBehaviour : public StatusBehaviour {
 public:
  enum class BehaviourEffectsTarget { DamageReceiver = 0, DamageDealer = 1, ClosestTarget = 2 };
  enum class Condition {
    None = 0,
    CriticalDamage = 1,
    MaxHpPercentage = 2,
    SpecificSchools = 3,
    StacksOfStatus = 4,
    MinDamageAmount = 5,
    OnlyHpDamageAmount = 6  // without what a shield took, also in the amount that effects get
  };
  AUTHORED(StatusBehaviour, _effectsTarget, _damageTypes, _damageChannels, _condition, _maxHpPercentage,
           _validSchools, _statusToCheck, _minStatusStacks, _maxStatusStacks, _minDamageAmount)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  Routine ExecuteBehaviour() override;

 private:
  BehaviourEffectsTarget _effectsTarget = BehaviourEffectsTarget::DamageReceiver;
  std::vector<DamageType> _damageTypes;
  std::vector<DamageChannel> _damageChannels;
  Condition _condition = Condition::None;
  float _maxHpPercentage = 0;  // 0.5 is half of the health
  std::vector<School> _validSchools;
  StatusPicker _statusToCheck;
  int _minStatusStacks = 0, _maxStatusStacks = 0;
  float _minDamageAmount = 0;  // has to be exceeded

  void ApplyEffectsOnDamage(const LandedDamage& damage);
  bool IsFulfilled(const LandedDamage& damage) const;
  Ref<FighterEntity> FindTarget(const LandedDamage& damage) const;
};

class ApplyOnHitReceivedStatusBehaviour : public StatusBehaviour {
 public:
  enum class BehaviourEffectsTarget { HitReceiver = 0, HitDealer = 1, Player = 2 };
  AUTHORED(StatusBehaviour, _effectsTarget, _applyWhenImmuneToHits, _delay, _canApplyOnce, _requiresCrit)

  void ResetBehaviour() override;

 protected:
  Routine ExecuteBehaviour() override;

 private:
  BehaviourEffectsTarget _effectsTarget = BehaviourEffectsTarget::HitReceiver;
  bool _applyWhenImmuneToHits = false;
  float _delay = -1;  // seconds
  bool _canApplyOnce = false;
  bool _requiresCrit = false;

  bool _preventApplication = false;

  void ApplyEffectsOnHit(const ReceivedHit& hit);
  Ref<FighterEntity> FindTarget(const ReceivedHit& hit) const;
  Routine ApplyLater(Ref<FighterEntity> target, int damageAmount);
};

// Applies once for each further part of the whole health that is lost. A part that was healed and lost again
// doesn't count twice.
class ApplyOverHpLostStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _hpLostPercentageToTrigger)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  Routine ExecuteBehaviour() override;

 private:
  float _hpLostPercentageToTrigger = 0.1f;  // 0.1 is a tenth

  float _currentTriggerThreshold = 1;

  void ApplyEffectsOnDamage(const LandedDamage& damage);
};

class ApplyOnDeathStatusBehaviour : public StatusBehaviour {
 public:
  enum class Targeting { Self = 0, OppositePlayerTeamExceptSelf = 1 };
  AUTHORED(StatusBehaviour, _targeting)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    StatusCore::CheckThatItOutlivesItsFighter(*this, tell);
  }

 protected:
  Routine ExecuteBehaviour() override;

 private:
  Targeting _targeting = Targeting::Self;
  void ApplyEffectsOnDeath();
};

class ApplyOnProjectileDestroyedStatusBehaviour : public StatusBehaviour {
 public:
  enum class EffectsTarget { ProjectileDestroyer = 0, ProjectileCaster = 1 };
  AUTHORED(StatusBehaviour, _target)

 protected:
  Routine ExecuteBehaviour() override;

 private:
  EffectsTarget _target = EffectsTarget::ProjectileDestroyer;
  void ApplyEffectsOnProjectileDestroyed(Ref<FighterEntity> destroyer, Ref<FighterEntity> projectileCaster);
};

}  // namespace game
