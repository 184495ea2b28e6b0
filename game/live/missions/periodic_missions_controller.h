/*
 * Ties authored boards of missions to the controllers that run them, one for each period, under a
 * global controller that passes metric events on. A board holds XP missions and reward missions,
 * which are replaced together when the period ends. Since renewal happens on demand, even asking
 * whether something can be claimed may swap the missions and notify listeners, which is why those
 * questions aren't const.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/ordered_map.h"
#include "game/core/time/period.h"
#include "game/live/missions/mission_controller.h"

namespace game {

class InventoryItemResourceConfig;
class UnlockableMechanicConfig;

// The board of a day or a week: tasks, and what the marks that they bring are good for.
class PeriodicMissionsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, periodType, xpResource, xpMissions, rewardMissions)

  game::PeriodType PeriodType() const { return periodType; }
  const Ref<InventoryItemResourceConfig>& XpResource() const { return xpResource; }  // begins anew with it
  const MissionConfigs& XpMissions() const { return xpMissions; }
  const MissionConfigs& RewardMissions() const { return rewardMissions; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  game::PeriodType periodType{};
  Ref<InventoryItemResourceConfig> xpResource;
  MissionConfigs xpMissions, rewardMissions;
};

class PeriodicMissionsGlobalConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, periodicMissionsUmc, periodicMissionsConfig)

  const Ref<UnlockableMechanicConfig>& PeriodicMissionsUmc() const { return periodicMissionsUmc; }
  const std::vector<Ref<PeriodicMissionsConfig>>& PeriodicMissions() const { return periodicMissionsConfig; }

 private:
  Ref<UnlockableMechanicConfig> periodicMissionsUmc;
  std::vector<Ref<PeriodicMissionsConfig>> periodicMissionsConfig;  // one for each period
};

class PeriodicMissionsController : public engine::Object {
 public:
  // The save may be null. It is read during construction and not kept.
  PeriodicMissionsController(Ref<PeriodicMissionsConfig> config,
                             const SerializablePeriodicMissionsState* saved);
  SerializablePeriodicMissionsState ToSerializable() const;

  const Ref<PeriodicMissionsConfig> Config;
  // Local time at which this board was begun, not the time of the reset: a daily board first asked
  // for at noon bears noon. It is saved, and decides alone whether the period is over.
  engine::DateTime GenerationTime;
  // Renewal replaces both lists as a whole. A pointer taken earlier keeps its mission alive, but
  // that mission gets no more events from this board.
  Missions RewardMissions, XpMissions;
  // Raised after a renewal, a metric event or a claim, though not by the constructor, which may
  // begin a period as well.
  engine::SafeAction<PeriodicMissionsController&> OnPeriodicMissionsUpdated;

  // Nothing watches the clock: whoever asks first in a new period begins it. Tells whether it did.
  bool RefreshIfNecessary();
  void HandleGameMetricEvent(GameMetricType type, const AGameMetricSpecifications& specifications,
                             const GameMetricContext* context);

  bool HasXpMissionToClaim();
  bool HasRewardsMissionToClaim();
  // When an XP mission can be claimed, the rewards aren't asked. Either question renews the board
  // first, so the answer is never about a period that is over.
  bool HasAnyMissionToClaim() { return HasXpMissionToClaim() || HasRewardsMissionToClaim(); }

  // Once all rewards are reached, the tasks that are left are closed and give nothing.
  void ClaimMissionReward(MissionPtr mission);
  void ClaimAllXpMissions();
  void ClaimAllRewardMissions();
  void DevCheat_GetRewardsWithoutValidating(int multiplier);

 private:
  bool HasExpired(engine::DateTime generationTime) const;
  void BeginPeriod();
  void CloseXpMissionsIfAllIsReached();
  std::string AnalyticsOrigin() const;
};

// All boards.
class PeriodicMissionsGlobalController : public engine::Object {
 public:
  explicit PeriodicMissionsGlobalController(const SerializablePeriodicMissionsGlobalState* saved);
  // Takes back the registration for metric events made in the constructor. No destructor here does
  // it, so it must be called before the object goes.
  void Dispose();
  SerializablePeriodicMissionsGlobalState ToSerializable() const;

  const Ref<PeriodicMissionsGlobalConfig> Config;
  // A new period changes a board in place, so pointers to it and subscriptions to its event stay
  // good from one period to the next.
  engine::OrderedMap<PeriodType, std::shared_ptr<PeriodicMissionsController>> PeriodicMissions;

  void RefreshPeriodicMissions();
  // May renew the boards that it asks, and so raise their update events.
  bool HasMissionRewardsToClaim();

 private:
  void GameMetricsEventHandler(GameMetricType type, const AGameMetricSpecifications& specifications,
                               const GameMetricContext* context);
};

}  // namespace game
