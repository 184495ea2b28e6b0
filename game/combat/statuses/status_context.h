#pragma once

#include <vector>

#include "engine/clock.h"
#include "game/combat/effects/effects_origin.h"

namespace game {

class StatusCore;

// Stacks that were given together and run out together.
struct AppliedStatusStackInstance {
  bool HasLimitedTime = false;
  double ApplicationTime = 0;  // in game time; an extension moves it to a later time
  float Duration = 0;
  int Stacks = 0;

  float ElapsedTimeSinceApplication() const {
    return static_cast<float>(engine::GameClock.now - ApplicationTime);
  }
  float RemainingDuration() const { return Duration - ElapsedTimeSinceApplication(); }
  bool IsOver() const { return Stacks <= 0 || (HasLimitedTime && RemainingDuration() <= 0); }
};

// A status on a fighter.
class StatusContext : public CombatEffectsApplierContext, public std::enable_shared_from_this<StatusContext> {
 public:
  StatusContext(Ref<FighterEntity> caster, Ref<FighterEntity> target, Ref<StatusCore> status,
                const OriginPtr& origin, int scalingLevel, int stacks, float time);

  Ref<StatusCore> Status;                                        // the template until it is instantiated
  const Ref<StatusCore>& Template() const { return _template; }  // to apply it to others
  const Ref<FighterEntity>& Target() const { return _target; }
  std::vector<AppliedStatusStackInstance> StackInstances;

  // Gives the target its own copy. False, and a line in the log, when status or target are gone.
  bool InstantiateApplier();

  void CreateNewStackInstance(int stacks, float time);
  // Stacks whose time is over go, except for the last: they stay until the status has ended, since what
  // happens at its end may depend on their number.
  void DropStackInstancesThatAreOver();
  bool IsOver() const;
  AppliedStatusStackInstance* MainStackInstance() {
    return StackInstances.empty() ? nullptr : &StackInstances.front();
  }
  int CurrentStacksAmount() const;
  float MaxDurationRemaining() const;
  const ICombatEffectsApplierContext& OriginApplierContext() const;  // this one when there was none before

  Ref<ICombatEffectsApplier> Applier() const override;
  RarityBaseEnum Rarity() const override;
  std::string GetDescription(Ref<FighterEntity> fighter) const override;
  std::vector<School> ScalingSchools() const override { return {_school}; }

 protected:
  Ref<engine::SceneObject> ApplierObject() const override;

 private:
  Ref<StatusCore> _template;
  Ref<FighterEntity> _target;
  School _school;             // a copy: shots of the status may still fly when the status itself is gone
  ContextPtr _originContext;  // who or what first led to the status; there may be none
};
using StatusContextPtr = std::shared_ptr<StatusContext>;

}  // namespace game
