#include "game/live/modes/event_mode_controller.h"

#include <algorithm>

#include "engine/clock.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/modes/mode_run.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"

namespace game {

using namespace engine;

const std::vector<EventDates>& EventModeController::GetConsolidatedEventDates() {
  static const std::vector<EventDates> none;
  const auto& events = Managers::DataTables->EventModes;
  return events.HasKey() ? events->ConsolidatedDates() : none;
}

std::optional<EventDates> EventModeController::TryGetCloseEvent() {
  const auto& events = GetConsolidatedEventDates();
  DateTime now = GameClock.LocalNow();
  auto found = std::ranges::find_if(events, [&](const auto& dates) { return dates.Contain(now); });
  if (found == events.end())
    found = std::ranges::find_if(events, [&](const auto& dates) { return dates.AreClose(now); });
  return found == events.end() ? std::nullopt : std::optional(*found);
}

namespace {

// A step that is new begins where the others are. The record may be that of another event, with other steps.
SerializableMissionsById StatesOfSteps(const MissionConfigs& steps, const SerializableEventModeState& saved) {
  int reached = 0;
  for (const auto& step : steps)
    if (const auto* state = saved.EventProgressionMissions.Find(step->Id()))
      reached = std::max(reached, state->CurrentProgress);
  SerializableMissionsById states;
  for (const auto& step : steps) {
    const auto* state = saved.EventProgressionMissions.Find(step->Id());
    states.Set(step->Id(),
               state ? *state : SerializableMissionState{std::min(reached, step->ValueRequired())});
  }
  return states;
}

}  // namespace

EventModeController::EventModeController(const SerializableEventModeState* saved)
    : _dates(TryGetCloseEvent()) {
  if (saved) _savedOfLastEvent = *saved;
  if (!_dates) return;
  Config = Managers::DataTables->EventModes->GetByTechnicalName(_dates->EventName);
  Tickets = {Config->EntryTickets, Config->ExtraTicketGrantedTracker, Config->EntriesPerDay,
             "AdReward_ExtraEventModeEntry"};
  auto states =
      StatesOfSteps(Config->EventProgressionMissions, saved ? *saved : SerializableEventModeState());
  EventProgressionMissions = BuildMissions(Config->EventProgressionMissions, &states);
  EventAchievements = MakeShared<AchievementsController>(saved ? &saved->EventAchievements : nullptr,
                                                         Config->EventAchievements);
  Managers::SoundManager->LoadBank(Config->EventBank, true);

  if (_dates->Contain(GameClock.LocalNow())) {
    if (IsUnlocked())
      ActivateEvent();
    else
      Managers::Progression->Inventory->OnItemAmountUpdated +=
          {this, &EventModeController::CheckIfUmcIsUnlocked};
  }
  EventAchievements->OnAchievementsUpdated += {this, &EventModeController::TellUpdated};
  Managers::CashShop->OnCashShopStateUpdated += {this, &EventModeController::TellUpdated};
}

void EventModeController::Dispose() {
  if (EventAchievements) EventAchievements->Dispose();
  Managers::GameMetrics->UnregisterMetricEventHandler({this, &EventModeController::GameMetricsEventHandler});
}

std::optional<SerializableEventModeState> EventModeController::ToSerializable() const {
  if (!Config) return _savedOfLastEvent;
  return SerializableEventModeState{StatesOf(EventProgressionMissions), EventAchievements->ToSerializable()};
}

bool EventModeController::IsUnlocked() const { return !Config->Umc || Config->Umc->IsUnlocked(); }

void EventModeController::ActivateEvent() {
  if (_isActive) return;
  _isActive = true;
  Managers::GameMetrics->RegisterMetricEventHandler({this, &EventModeController::GameMetricsEventHandler});
  ResetEntryTicketsIfNecessary();
}

void EventModeController::CheckIfUmcIsUnlocked(const IInventoryItemController&, int) {
  if (!IsUnlocked()) return;
  Managers::Progression->Inventory->OnItemAmountUpdated -= {this, &EventModeController::CheckIfUmcIsUnlocked};
  ActivateEvent();
  TellUpdated();
}

void EventModeController::GameMetricsEventHandler(GameMetricType type,
                                                  const AGameMetricSpecifications& specifications,
                                                  const GameMetricContext* context) {
  if (!IsUnlocked()) return;
  Tell(EventProgressionMissions, type, specifications, context);
  TellUpdated();
}

bool EventModeController::StartEventModeRun(int corruptionLevel, School stabilizedSchool,
                                            const Ref<AInventoryItemConfig>& stabilizer) {
  ResetEntryTicketsIfNecessary();
  return StartPaidRun(
      Config->RunComponents,
      {.DifficultyAscensionLevel = corruptionLevel,
       .RewardsAscensionLevel = corruptionLevel,
       .StabilizedSchool = stabilizedSchool},
      {.Ticket = Config->EntryTickets, .Stabilizer = stabilizer, .AnalyticsOrigin = "EventMode"});
}

bool EventModeController::AlreadyHasFinalProgressionReward() const {
  const auto& rewards = FinalProgressionMission()->Config->Rewards();
  if (rewards.empty()) return false;
  const auto* tracker = dynamic_cast<InventoryItemTrackerConfig*>(rewards.front().RewardItem().Get());
  return tracker && Managers::Progression->Inventory->HasTracker(tracker->Id());
}

void EventModeController::ClaimEventProgressionRewards() {
  auto reached = MissionsToClaim(EventProgressionMissions);
  if (reached.empty()) return;
  const auto& backup = Config->FinalRewardBackup;
  bool needsBackup = backup.RewardItem() && AlreadyHasFinalProgressionReward();
  std::vector<RewardConfig> rewards;
  for (const auto& step : reached) {
    step->SetClaimed(true);  // first: what they give is progress, too
    if (needsBackup && step == FinalProgressionMission())
      rewards.push_back(backup);
    else
      std::ranges::copy(step->Config->Rewards(), std::back_inserter(rewards));
  }
  Managers::Progression->ClaimRewards(rewards, true, Config->TechnicalName + "-ProgressionMissions");
  TellUpdated();
}

}  // namespace game
