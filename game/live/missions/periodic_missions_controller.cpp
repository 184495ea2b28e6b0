/*
 * Runs boards of missions that start afresh with their period, feeds them game metrics and pays
 * their rewards. The global controller builds one board for each configured period from its save,
 * then listens for metric events; each event first renews boards whose period is over, then
 * reaches both mission lists of every board. Renewal is lazy: GenerationTime is compared with the
 * last reset whenever a caller asks. Claiming XP missions can bring the reward missions to their
 * goals, and once all of those are reached the XP missions are closed.
 */
#include "game/live/missions/periodic_missions_controller.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/enum_names.h"
#include "engine/template.h"
#include "game/app/analytics_manager.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/live/period_config.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PeriodConfig);
REGISTER_TYPE(PeriodicMissionsConfig);
REGISTER_TYPE(PeriodicMissionsGlobalConfig);

namespace {
bool IsOver(PeriodType period, DateTime time) {
  switch (period) {
    case PeriodType::Daily:
      return TimeUtils::WasBeforeDailyReset(time);
    case PeriodType::Weekly:
      return TimeUtils::WasBeforeWeeklyReset(time);
    case PeriodType::Lifetime:
      return false;
  }
  // The switch has no default, so a value outside the three periods ends up here instead of
  // passing for a period that is still running.
  throw ArgumentOutOfRange("periodType", period);
}
}  // namespace

bool PeriodConfig::WasBeforePeriodReset(DateTime time) const { return IsOver(periodType, time); }

void PeriodicMissionsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  // BeginPeriod reads the resource's id without checking for null.
  if (!xpResource) tell("it needs an xpResource");
  // An empty list would count as all reached in CloseXpMissionsIfAllIsReached, so the first XP
  // claim would close every other XP mission.
  if (rewardMissions.empty()) tell("it needs rewardMissions");
  // A mission is done once its progress is at least the required value, so with 0 it would be
  // claimable at 0 progress.
  for (const auto& mission : rewardMissions)
    if (mission->ValueRequired() <= 0) tell(mission->AssetName() + " must require something");
}

PeriodicMissionsController::PeriodicMissionsController(Ref<PeriodicMissionsConfig> config,
                                                       const SerializablePeriodicMissionsState* saved)
    : Config(std::move(config)) {
  // A save from a period that is over is treated like no save at all: a daily board generated
  // before the latest reset is dropped, one generated after it keeps its progress and its time.
  if (!saved || HasExpired(saved->GenerationTime)) {
    BeginPeriod();
    return;
  }
  GenerationTime = saved->GenerationTime;
  RewardMissions = BuildMissions(Config->RewardMissions(), &saved->RewardMissions);
  XpMissions = BuildMissions(Config->XpMissions(), &saved->XpMissions);
}

SerializablePeriodicMissionsState PeriodicMissionsController::ToSerializable() const {
  return {GenerationTime, StatesOf(XpMissions), StatesOf(RewardMissions)};
}

bool PeriodicMissionsController::HasExpired(DateTime generationTime) const {
  return IsOver(Config->PeriodType(), generationTime);
}

void PeriodicMissionsController::BeginPeriod() {
  // Changing the inventory below can come back here as a metric event. With the old time still in
  // place the board would be found expired again, and this method would call itself.
  GenerationTime = GameClock.LocalNow();  // first: the marks that go are an event, too
  RewardMissions = BuildMissions(Config->RewardMissions());
  XpMissions = BuildMissions(Config->XpMissions());
  // The constructor can get here too, so the inventory must exist before the boards are built.
  auto& inventory = *Managers::Progression->Inventory;
  const std::string& marks = Config->XpResource()->Id();
  if (inventory.AmountOf(marks) != 0) inventory.SetItemAmount(marks, 0, false);
}

bool PeriodicMissionsController::RefreshIfNecessary() {
  if (!HasExpired(GenerationTime)) return false;
  BeginPeriod();
  // Told last, when both lists are already the new ones. Missions that a listener took from the
  // board earlier are no longer on it.
  OnPeriodicMissionsUpdated.Invoke(*this);
  return true;
}

void PeriodicMissionsController::HandleGameMetricEvent(GameMetricType type,
                                                       const AGameMetricSpecifications& specifications,
                                                       const GameMetricContext* context) {
  for (const auto* missions : {&RewardMissions, &XpMissions}) Tell(*missions, type, specifications, context);
  // Told once for both lists, whether or not any mission counted the event.
  OnPeriodicMissionsUpdated.Invoke(*this);
}

bool PeriodicMissionsController::HasXpMissionToClaim() {
  RefreshIfNecessary();
  return HasMissionToClaim(XpMissions);
}
bool PeriodicMissionsController::HasRewardsMissionToClaim() {
  RefreshIfNecessary();
  return HasMissionToClaim(RewardMissions);
}

std::string PeriodicMissionsController::AnalyticsOrigin() const {
  return std::string(NameOf(Config->PeriodType())) + "-missions";
}

void PeriodicMissionsController::ClaimMissionReward(MissionPtr mission) {
  if (!mission->CanRewardsBeClaimed()) return;
  // Compared by id and not by pointer, so a reward mission taken before a renewal is still
  // recognised as a reward. Anything not found here is treated as an XP mission.
  bool isReward = Contains(RewardMissions, mission->Id(), &MissionController::Id);
  // Only XP claims renew the board first. If that starts a new period, the mission in hand belongs
  // to the old one and pays nothing; a reward mission is still paid after the reset.
  if (!isReward && RefreshIfNecessary()) return;  // yesterday's marks don't lead to today's rewards
  mission->ClaimRewards(AnalyticsOrigin(), isReward, true);
  if (!isReward) {
    Managers::Analytics->OnDailyMissionComplete(mission->Config->MetricType());
    // Has to follow the claim, because what was just paid may be what completes the last reward
    // mission.
    CloseXpMissionsIfAllIsReached();
  }
  OnPeriodicMissionsUpdated.Invoke(*this);
}

void PeriodicMissionsController::ClaimAllXpMissions() {
  RefreshIfNecessary();
  // Taken once, after the renewal and before paying: once claimed, these missions would no longer
  // be found, and both the analytics and the payment need them.
  auto missions = MissionsToClaim(XpMissions);
  for (const auto& mission : missions)
    Managers::Analytics->OnDailyMissionComplete(mission->Config->MetricType());
  ClaimRewardsOf(missions, AnalyticsOrigin(), false, false);
  CloseXpMissionsIfAllIsReached();
  OnPeriodicMissionsUpdated.Invoke(*this);
}

void PeriodicMissionsController::ClaimAllRewardMissions() {
  // As with a single reward, no renewal comes first, so what is still on the board is paid even
  // when the reset has passed.
  ClaimRewardsOf(MissionsToClaim(RewardMissions), AnalyticsOrigin(), true, false);
  OnPeriodicMissionsUpdated.Invoke(*this);
}

void PeriodicMissionsController::CloseXpMissionsIfAllIsReached() {
  // Reached is enough; the rewards needn't be claimed. With goals of 10 and 50, the XP missions
  // close when both are met, including those done but not yet claimed.
  if (std::ranges::all_of(RewardMissions, [](const auto& mission) { return mission->IsValidated(); }))
    for (const auto& mission : XpMissions) mission->ForceValidateMissionAndSetAsClaimed();
}

void PeriodicMissionsController::DevCheat_GetRewardsWithoutValidating(int multiplier) {
  // Pays straight from the config and leaves progress and claimed marks alone. Two missions with a
  // multiplier of 3 make six payments; zero or less makes none.
  for (int i = 0; i < multiplier; ++i)
    for (const auto& mission : Config->RewardMissions())
      Managers::Progression->ClaimRewards(mission->Rewards(), false, "", false);
}

PeriodicMissionsGlobalController::PeriodicMissionsGlobalController(
    const SerializablePeriodicMissionsGlobalState* saved)
    : Config(Assets::Current().Load<PeriodicMissionsGlobalConfig>("PeriodicMissionsConfig")) {
  // Saves know a period by its enum number, so those numbers must not change. A period that the
  // save lacks gets null and begins anew.
  for (const auto& period : Config->PeriodicMissions())
    PeriodicMissions.Set(
        period->PeriodType(),
        MakeShared<PeriodicMissionsController>(
            period,
            saved ? saved->PeriodicMissions.Find(static_cast<int32_t>(period->PeriodType())) : nullptr));
  // Registered last, so that no event arrives before the boards are there.
  Managers::GameMetrics->RegisterMetricEventHandler(
      {this, &PeriodicMissionsGlobalController::GameMetricsEventHandler});
}

void PeriodicMissionsGlobalController::Dispose() {
  Managers::GameMetrics->UnregisterMetricEventHandler(
      {this, &PeriodicMissionsGlobalController::GameMetricsEventHandler});
}

SerializablePeriodicMissionsGlobalState PeriodicMissionsGlobalController::ToSerializable() const {
  SerializablePeriodicMissionsGlobalState state;
  for (const auto& [type, period] : PeriodicMissions)
    state.PeriodicMissions.Set(static_cast<int32_t>(type), period->ToSerializable());
  return state;
}

void PeriodicMissionsGlobalController::GameMetricsEventHandler(
    GameMetricType type, const AGameMetricSpecifications& specifications, const GameMetricContext* context) {
  // While the mechanic is locked, events are dropped here, so what is done before unlocking
  // doesn't count later.
  if (!Config->PeriodicMissionsUmc()->IsUnlocked()) return;
  // All boards are renewed before any of them counts, so the first event after a reset goes to the
  // new period.
  RefreshPeriodicMissions();
  for (const auto& [period, missions] : PeriodicMissions)
    missions->HandleGameMetricEvent(type, specifications, context);
}

void PeriodicMissionsGlobalController::RefreshPeriodicMissions() {
  for (const auto& [period, missions] : PeriodicMissions) missions->RefreshIfNecessary();
}

bool PeriodicMissionsGlobalController::HasMissionRewardsToClaim() {
  // Stops at the first board with something to claim, so the boards after it may not be renewed by
  // this call.
  return std::ranges::any_of(PeriodicMissions,
                             [](const auto& period) { return period.second->HasAnyMissionToClaim(); });
}

}  // namespace game
