#include "game/live/modes/bi_weekly_events_controller.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/core/time/authored_dates.h"
#include "game/core/time/coroutine_utils.h"
#include "game/core/time/time_utils.h"
#include "game/live/former_period.h"
#include "game/live/modes/mode_run.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/progression_loots_config.h"
#include "game/run/run_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BiWeeklyEventsConfig);

void BiWeeklyEventsConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  CheckDate(FirstBiWeeklyEventDate, tell);
  if (EventDurationInDays <= 0) tell("EventDurationInDays must be more than 0");
  if (!EventCurrency || !EventAchievements) tell("EventCurrency or EventAchievements is missing");
  if (!EntryTickets || !ExtraTicketGrantedTracker || EntriesPerDay <= 0) tell("it has no tickets");
  if (Events.empty()) tell("Events has none");
  for (const auto& [run, places] : Events)
    RunComponentsConfig(run.Blueprint(), run.Specifics(), places).FindMistakes(tell);
}

BiWeeklyEventsController::BiWeeklyEventsController(const SerializableBiWeeklyEventState* saved)
    : Config(Assets::Current().Load<BiWeeklyEventsConfig>("BiWeeklyEvents_Config")) {
  Tickets = {Config->EntryTickets, Config->ExtraTicketGrantedTracker, Config->EntriesPerDay,
             "AdReward_ExtraEventModeEntry"};  // as in events
  if (saved) {
    LastUpdateTime = DateTime::Clamped(saved->LastUpdateTime);
    BuildMissions(&saved->Missions);
    LeavePeriodAhead();
    ResetEntryTicketsIfNecessary();
  } else {
    InitializeForNewPeriodIfNecessary(true);
  }
  Managers::CashShop->OnCashShopStateUpdated += {this, &BiWeeklyEventsController::TellUpdated};
}

void BiWeeklyEventsController::Dispose() { Missions->Dispose(); }

SerializableBiWeeklyEventState BiWeeklyEventsController::ToSerializable() const {
  return {LastUpdateTime.Ticks(), Missions->ToSerializable()};
}

// Periods.

int BiWeeklyEventsController::GetEventPeriodIndex(DateTime date) const {
  double days = (date - DateTime::Parse(Config->FirstBiWeeklyEventDate)).TotalDays();
  return static_cast<int>(std::floor(days / std::max(1, Config->EventDurationInDays)));
}

bool BiWeeklyEventsController::WasInPreviousPeriod(DateTime date) const {
  return GetEventPeriodIndex(date) < GetEventPeriodIndex(GameClock.LocalNow());
}

DateTime BiWeeklyEventsController::GetCurrentPeriodStartDate() const {
  return DateTime::Parse(Config->FirstBiWeeklyEventDate)
      .AddDays(GetEventPeriodIndex(GameClock.LocalNow()) * Config->EventDurationInDays);
}

Duration BiWeeklyEventsController::GetRemainingTimeForCurrentEvent() const {
  return GetCurrentPeriodStartDate().AddDays(Config->EventDurationInDays) - GameClock.LocalNow();
}

namespace {
using FormerExpedition = FormerPeriod<SerializableBiWeeklyEventState>;
constexpr auto FormerExpeditionKey = "former-expedition";

// It is kept nowhere else any more, and the title lets the player wait before it saves.
Routine SaveWhatCameBack() {
  co_await NextFrame();  // all else is only being built from the save
  co_await Until([] {
    const auto& saves = Managers::SaveManager;
    return !saves || (saves->HasInitializedProgressionObjects && saves->CanSaveCurrentRuntimeState());
  });
  SaveCurrentProgression();
}
}  // namespace

void BiWeeklyEventsController::LeavePeriodAhead() {
  auto corrected = TimeUtils::Corrected(LastUpdateTime);
  if (std::exchange(LastUpdateTime, corrected) == corrected) return;
  auto former = FormerExpedition::Take(FormerExpeditionKey);
  if (!former || WasInPreviousPeriod(DateTime::Clamped(former->State.LastUpdateTime))) return;
  BuildMissions(&former->State.Missions);
  Managers::Progression->Inventory->UpdateItemAmount(Config->EventCurrency->Id(), former->Currency, false);
  CoroutineUtils::Instance()->StartRoutine(SaveWhatCameBack());
}

void BiWeeklyEventsController::InitializeForNewPeriodIfNecessary(bool force) {
  LeavePeriodAhead();
  if (!force && !WasInPreviousPeriod(LastUpdateTime)) return;
  auto& inventory = *Managers::Progression->Inventory;
  const std::string& currency = Config->EventCurrency->Id();
  if (!force) FormerExpedition{ToSerializable(), inventory.AmountOf(currency)}.Keep(FormerExpeditionKey);
  LastUpdateTime = GameClock.LocalNow();
  BuildMissions(nullptr);
  if (inventory.AmountOf(currency) != 0) inventory.SetItemAmount(currency, 0, false);
  ResetEntryTicketsIfNecessary();
  CoroutineUtils::Instance()->StartRoutine(ResetPurchases(this));
  TellUpdated();
}

// Not at once: the shop is built from the save after the progression, in the same frame. Until then there is
// none, or the one before.
Routine BiWeeklyEventsController::ResetPurchases(Ref<BiWeeklyEventsController> events) {
  co_await Until([events] { return !events || Managers::CashShop->IsStateInitialized(); });
  if (!events) co_return;
  for (const auto* items : {&events->Config->EventShopItems, &events->Config->EventPacks})
    for (const auto& item : *items)
      Managers::CashShop->GetItemController(item)->ResetPurchasesDuringCurrentPeriod();
  Managers::CashShop->TellUpdated();
}

void BiWeeklyEventsController::BuildMissions(const SerializableAchievementsState* saved) {
  if (Missions) Missions->Dispose();
  Missions = MakeShared<AchievementsController>(saved, Config->EventAchievements);
  Missions->OnAchievementsUpdated += {this, &BiWeeklyEventsController::TellUpdated};
}

// What is on.

const BiWeeklyEventConfig& BiWeeklyEventsController::GetCurrentEventConfig() {
  InitializeForNewPeriodIfNecessary();
  return GetUpcomingEventConfig();
}

const BiWeeklyEventConfig& BiWeeklyEventsController::GetUpcomingEventConfig() const {
  if (Config->Events.empty()) throw OperationInvalid("there are no events to take turns");
  auto index = static_cast<size_t>(std::max(0, GetEventPeriodIndex(GameClock.LocalNow())));
  return Config->Events[index % Config->Events.size()];
}

namespace {
int WeekNumber() {
  return static_cast<int>(TimeUtils::LastWeeklyReset(GameClock.LocalNow()).Ticks() / Duration::PerDay);
}
}  // namespace

std::shared_ptr<PresetRunBiomesPoolConfig> BiWeeklyEventsController::GetCurrentEventBiome() {
  return PlaceOfSeed(*GetCurrentEventConfig().ValidBiomes, WeekNumber());
}

std::vector<RunModifierType> BiWeeklyEventsController::GetCurrentEventModifiers() const {
  constexpr int Last = static_cast<int>(RunModifierType::ShieldPillar);
  DeterministicRandom::Other.Initialize(WeekNumber());
  return {static_cast<RunModifierType>(DeterministicRandom::Other.RandomRange(0, Last + 1))};
}

// Runs.

bool BiWeeklyEventsController::Start(const BiWeeklyEventConfig& event, RunStart start,
                                     const RunPrice& price) {
  auto place = PlaceOfSeed(*event.ValidBiomes, WeekNumber());
  start.AddedModifiers = GetCurrentEventModifiers();
  return StartPaidRun({event.RunComponents.Blueprint(), event.RunComponents.Specifics(), place.get()}, start,
                      price);
}

bool BiWeeklyEventsController::StartRun(int corruptionLevel, School stabilizedSchool,
                                        const Ref<AInventoryItemConfig>& stabilizer, bool isFreeRun) {
  const auto& event = GetCurrentEventConfig();
  ResetEntryTicketsIfNecessary();
  RunStart start{.DifficultyAscensionLevel = corruptionLevel,
                 .RewardsAscensionLevel = corruptionLevel,
                 .StabilizedSchool = stabilizedSchool};
  RunPrice price{.Stabilizer = stabilizer, .AnalyticsOrigin = "WeeklyMode"};
  if (isFreeRun)
    start.ProgressionLootsOverride = Config->FreeRunProgressionLoots;
  else
    price.Ticket = Config->EntryTickets;
  return Start(event, start, price);
}

void BiWeeklyEventsController::StartRun_Dev(const BiWeeklyEventConfig& event, int corruptionLevel,
                                            School stabilizedSchool) {
  Start(event,
        {.DifficultyAscensionLevel = corruptionLevel,
         .RewardsAscensionLevel = corruptionLevel,
         .StabilizedSchool = stabilizedSchool},
        {});
}

}  // namespace game
