#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/event.h"
#include "game/core/terms/run_modifier_type.h"
#include "game/core/terms/school.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/modes/ticketed_mode.h"
#include "game/run/run_components_config.h"
#include "game/save/game_mode_records.h"

namespace game {

class AInventoryItemConfig;
class CashShopItemConfig;
class InventoryItemResourceConfig;
class InventoryItemTrackerConfig;
class ProgressionLootsConfig;
class UnlockableMechanicConfig;
struct RunPrice;
struct RunStart;

struct BiWeeklyEventConfig {
  AUTHORED(engine::None, RunComponents, ValidBiomes)
  RunComponentsConfig RunComponents;           // without a place:
  Ref<RandomRunBiomesPoolConfig> ValidBiomes;  // another one each week
};

class BiWeeklyEventsConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, Umc, EventCurrency, FirstBiWeeklyEventDate, Events, EventDurationInDays,
           MinimumAscensionLevel, EntryTickets, ExtraTicketGrantedTracker, EntriesPerDay,
           FreeRunProgressionLoots, EventAchievements, EventShopItems, EventPacks)
  using ShopItems = std::vector<Ref<CashShopItemConfig>>;

  Ref<UnlockableMechanicConfig> Umc;  // whoever leads here looks at it
  Ref<InventoryItemResourceConfig> EventCurrency;
  std::string FirstBiWeeklyEventDate;
  std::vector<BiWeeklyEventConfig> Events;  // in turn
  int EventDurationInDays = 14;
  int MinimumAscensionLevel = 0;
  Ref<InventoryItemTrackerConfig> EntryTickets, ExtraTicketGrantedTracker;
  int EntriesPerDay = 0;
  Ref<ProgressionLootsConfig> FreeRunProgressionLoots;
  Ref<AchievementsConfig> EventAchievements;
  ShopItems EventShopItems, EventPacks;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;
};

// Runs that take turns, each for some days. With each turn the missions, the currency and the purchases begin
// anew, once the player turns to it: until then the clock may only be ahead. Place and modifier change every
// week.
class BiWeeklyEventsController : public TicketedMode {
 public:
  explicit BiWeeklyEventsController(const SerializableBiWeeklyEventState* saved);
  void Dispose();
  SerializableBiWeeklyEventState ToSerializable() const;

  const Ref<BiWeeklyEventsConfig> Config;
  engine::DateTime LastUpdateTime;
  std::shared_ptr<AchievementsController> Missions;
  engine::SafeAction<BiWeeklyEventsController&> OnBiWeeklyEventUpdated;

  int GetEventPeriodIndex(engine::DateTime date) const;  // negative before the first
  bool WasInPreviousPeriod(engine::DateTime date) const;
  void InitializeForNewPeriodIfNecessary(bool force = false);
  engine::DateTime GetCurrentPeriodStartDate() const;
  engine::Duration GetRemainingTimeForCurrentEvent() const;

  const BiWeeklyEventConfig& GetCurrentEventConfig();         // and begins it
  const BiWeeklyEventConfig& GetUpcomingEventConfig() const;  // the same, for whoever only tells of it
  std::shared_ptr<PresetRunBiomesPoolConfig> GetCurrentEventBiome();  // this week's, and no other
  std::vector<RunModifierType> GetCurrentEventModifiers() const;      // this week's only one

  // False when it didn't begin; then nothing was taken. A free run needs no ticket, and brings less.
  bool StartRun(int corruptionLevel, School stabilizedSchool, const Ref<AInventoryItemConfig>& stabilizer,
                bool isFreeRun);
  void StartRun_Dev(const BiWeeklyEventConfig& event, int corruptionLevel, School stabilizedSchool);

 private:
  void LeavePeriodAhead();                                         // that only a wrong clock has shown
  void BuildMissions(const SerializableAchievementsState* saved);  // in place of those that there are
  static Routine ResetPurchases(Ref<BiWeeklyEventsController> events);
  bool Start(const BiWeeklyEventConfig& event, RunStart start, const RunPrice& price);
  void TellUpdated() { OnBiWeeklyEventUpdated.Invoke(*this); }
};

}  // namespace game
