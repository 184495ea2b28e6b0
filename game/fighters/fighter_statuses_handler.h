#pragma once

#include <vector>

#include "engine/component.h"
#include "game/combat/statuses/status_context.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/fight/damage_types.h"

namespace game {

struct AppliedStatus;

// Who applies a status, and how much of it. There may be no caster and no origin.
struct StatusApplication {
  // At the level of whoever led to it.
  static StatusApplication ByEffect(const Ref<FighterEntity>& caster, const StatusPicker& status,
                                    const OriginPtr& origin, int stacks = 1) {
    return {caster, status.GetStatus(caster), origin, origin->ScalingLevel(), stacks};
  }

  Ref<FighterEntity> Caster{};
  Ref<StatusCore> Status{};  // a template
  OriginPtr Origin{};
  int ScalingLevel = 0;
  int Stacks = 1;
  DamageChannel Channel = DamageChannel::BasicDamage;
};

// The statuses that a fighter has, at most one of each id.
class FighterStatusesHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)

  void ApplyStatus(const StatusApplication& application);
  void ApplyStatusWithSetDuration(const StatusApplication& application, float duration);

  const std::vector<StatusContextPtr>& AppliedStatuses() const { return _appliedStatuses; }
  // Null when it isn't applied. One that is ending right now still counts, so that its last effects find it.
  StatusContextPtr TryGetAppliedStatus(const StatusCore& status) const;
  bool IsStatusApplied(const StatusCore& status) const { return TryGetAppliedStatus(status) != nullptr; }
  int GetStatusCurrentStacksAmount(const StatusCore& status) const;

  void RemoveStatus(const StatusCore& status);
  int RemoveStatusStacks(const StatusCore& status, int stacks, DamageChannel channel);  // how many it took
  void RemoveAllStatuses();
  void RemoveAllDebuffs();
  void RemoveOnEndRoomStatuses();
  void ApplyOnAreaStartStatuses();
  void RemoveStatusesOnFighterDeath();
  void StopStatusesFromActionStarted();
  void StopStatusesFromHitReceived();
  void ForgetReleasedStatus(const StatusContextPtr& status);

  // Only those that can last longer.
  void ExtendAllAppliedStatusesPercentage(float percent);
  void ExtendAllAppliedStatusesFlat(float seconds);
  void ExtendAppliedStatusPercentage(float percent, const StatusCore& status);
  void ExtendAppliedStatusFlat(float seconds, const StatusCore& status);

  void OnCreated() override;
  void OnUpdate() override;

 private:
  Ref<FighterEntity> _fighter;
  std::vector<StatusContextPtr> _appliedStatuses;  // in the order of their application

  bool IsImmuneTo(const StatusCore& status) const;
  StatusContextPtr FindLasting(const StatusCore& status) const;  // without one that is ending right now
  bool BeginStatus(const StatusApplication& application, float duration);
  void RefreshStatus(StatusContext& applied, const StatusApplication& application, float duration);
  bool ReplaceStatus(const StatusContextPtr& applied, const StatusApplication& application, float duration);
  void RefreshStatusesData();
  void Remove(const StatusContextPtr& context);
  template <class Condition>
  void RemoveStatuses(const Condition& isWanted);
  template <class Extension>
  void Extend(const StatusCore* only, const Extension& secondsFor);
  void RaiseStatusApplied(const AppliedStatus& applied);
};

// 0 also when there is no such fighter, or when it can't have any.
int StacksOn(const Ref<FighterEntity>& fighter, const StatusCore& status);

}  // namespace game
