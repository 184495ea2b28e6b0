#pragma once

#include "game/combat/statuses/status_event_behaviours.h"

// Behaviours that react to casts and to statuses.

namespace game {

class ApplyOnSkillCastStatusBehaviour : public SkillStatusBehaviour {
 public:
  AUTHORED(SkillStatusBehaviour, _triggersWithWeaponSkills, _triggersWithCharacterSkill)

 protected:
  Routine ExecuteBehaviour() override;
  void Watch(SkillCore& skill) override;

 private:
  bool _triggersWithWeaponSkills = true, _triggersWithCharacterSkill = false;  // the player's

  Ref<SkillCore> _characterSkill;  // that it reacts to

  void RegisterOnCharacterSkill();
  void OnSkillStart(Ref<FighterEntity> caster, Ref<FighterEntity> target, const OriginPtr& origin);
};

// Reacts also when a cast is interrupted.
class ApplyOnSkillEndStatusBehaviour : public SkillStatusBehaviour {
 public:
  AUTHORED(SkillStatusBehaviour)

 protected:
  Routine ExecuteBehaviour() override;
  void Watch(SkillCore& skill) override;

 private:
  void OnSkillEnd(Ref<FighterEntity> caster, const OriginPtr& origin);
};

// Applies to whoever got the status. Effects get the number of stacks in place of damage.
class ApplyOnStatusAppliedStatusBehaviour : public StatusBehaviour {
 public:
  enum class StatusAppliedType { AppliedByStatusTarget = 0, AppliedOnStatusTarget = 1 };
  enum class ConditionType { None = 0, RequiresStatusImmunity = 1 };
  AUTHORED(StatusBehaviour, _statusAppliedType, _validStatus, _filterOnCurrentStacksAmount, _minStackAmount,
           _maxStackAmount, _filterOnStatusApplyChannel, _statusApplyChannel, _condition,
           _statusImmunityCheck)

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 protected:
  Routine ExecuteBehaviour() override;

 private:
  StatusAppliedType _statusAppliedType = StatusAppliedType::AppliedByStatusTarget;
  std::vector<StatusPicker> _validStatus;
  bool _filterOnCurrentStacksAmount = false;
  float _minStackAmount = 0, _maxStackAmount = 0;
  bool _filterOnStatusApplyChannel = false;
  DamageChannel _statusApplyChannel = DamageChannel::BasicDamage;
  ConditionType _condition = ConditionType::None;
  StatusPicker _statusImmunityCheck;

  void ApplyEffectsOnStatusApplied(const AppliedStatus& applied);
  bool IsWanted(const AppliedStatus& applied) const;
  bool IsFulfilled(const Ref<FighterEntity>& receiver) const;
};

// Applies when its own status is applied again.
class ApplyOnStatusRefreshStatusBehaviour : public StatusBehaviour {
 public:
  enum class ApplyConditions { None = 0, MinStacks = 1, MaxStacks = 2 };
  AUTHORED(StatusBehaviour, _conditions, _minStacks, _maxStacks)

  bool UpdateParameters(int newStacksAmount, int newScalingLevel) override;
  bool LoseStacks(int newStacksAmount, int newScalingLevel) override {
    return StatusBehaviour::UpdateParameters(newStacksAmount, newScalingLevel);
  }

 protected:
  Routine ExecuteBehaviour() override { co_return; }

 private:
  ApplyConditions _conditions = ApplyConditions::None;
  int _minStacks = 0, _maxStacks = 0;  // the condition names the one that has to be reached
  int RequiredStacks() const;
};

class ApplyOnStatusRemovalStatusBehaviour : public StatusBehaviour {
 public:
  enum class Targeting { Self = 0, OppositePlayerTeamExceptSelf = 1 };
  enum class ApplyCondition { None = 0, StackAmount = 1 };
  AUTHORED(StatusBehaviour, _targeting, _condition, _status, _minStackAmount, _maxStackAmount)

  void StopBehaviour() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (_condition == ApplyCondition::StackAmount && !_status) tell("_status names no status");
  }

 protected:
  Routine ExecuteBehaviour() override { co_return; }

 private:
  Targeting _targeting = Targeting::Self;
  ApplyCondition _condition = ApplyCondition::None;
  Ref<StatusCore> _status;
  int _minStackAmount = 0, _maxStackAmount = 0;

  bool IsFulfilled() const;
};

}  // namespace game
