// Runs beside the story: what comes back each day, what begins anew, and what a run costs. The clock is the
// test's own.
#include <set>

#include "engine/clock.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/daily_mode_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/player/player_manager.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/save/full_save.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class EventsTest : public ScreensTest {
 protected:
  EventsTest() {
    now = DateTime(2030, 1, 15, 12);  // a Tuesday
    for (int chapter = 1; chapter <= 4; ++chapter) Give("BeatChapter" + std::to_string(chapter));
  }
  // Candle Week, and a feast that was on from the 1st to the 14th. The remote configuration comes first.
  void Author(const std::string& remoteDates) {
    std::string key = "Feasts" + std::to_string(++_authored);
    Assets::Current().AddJson(key, "{\"" + key + R"(": {"type": "EventModesDataTable", "_data": ["Last)" +
                                       key + R"(", "CandleWeek"]},
      "Last)" + key + R"(": {"type": "EventModeConfig", "_id": "LastFeast", "TechnicalName": "LastFeast",
        "StartingDate": "2030-01-01 04:00", "EndingDate": "2030-01-14 04:00", "EventProgressionMissions": ["CandleStep1"],
        "EntryTickets": "CandleWeekTicket", "ExtraTicketGrantedTracker": "HasLitCandleForAd", "EntriesPerDay": 3, "EventAchievements": "CandleMissions"}})");
    Managers::DataTables->EventModes = AssetRef<EventModesDataTable>(key);
    Services::Current().RemoteConfiguration->SetDefaults({{"events_configuration", remoteDates}}, [] {});
  }
  // It is on, from the 10th on.
  void BeginCandleWeek() {
    Author(
        R"([{"EventName": "CandleWeek", "StartingDate": "2030-01-10 04:00", "EndingDate": "2030-01-24 04:00"}])");
    Restart();
    for (auto scene : {"SawMrsTrivetsWelcome", "SawMrsTrivetsShawl"}) Watch(scene);
    ASSERT_TRUE(Event().IsActive());
  }

  static EventModeController& Event() { return *Managers::Progression->EventMode; }
  static DailyModeController& Errands() { return *Managers::Progression->DailyMode; }
  static BiWeeklyEventsController& Expeditions() { return *Managers::Progression->BiWeeklyEvent; }

 private:
  int _authored = 0;
};

TEST_F(EventsTest, TheEventThatIsOnComesBeforeThoseThatAreNear) {
  struct Case {
    int day;
    const char *remoteDates, *event;
    bool isActive;
  };
  for (
      auto [day, remoteDates, event, isActive] : {
          Case{
              15,
              R"([{"EventName": "CandleWeek", "StartingDate": "2030-01-15 04:00", "EndingDate": "2030-01-24 04:00"}])",
              "CandleWeek", true},
          {15,
           R"([{"EventName": "Unheard", "StartingDate": "2030-01-15 04:00", "EndingDate": "2030-01-24 04:00"}])",
           "LastFeast", false},
          {22,
           R"([{"EventName": "CandleWeek", "StartingDate": "2030-01-28 04:00", "EndingDate": "2030-02-04 04:00"}])",
           "CandleWeek", false},
          {22, "[]", "", false},
          // What can't be read changes nothing, and nobody is kept from playing.
          {13, R"([{"EventName": "LastFeast", "StartingDate": "soon", "EndingDate": "2030-01-24 04:00"}, 7])",
           "LastFeast", true},
          {13,
           R"([{"EventName": "LastFeast", "StartingDate": "2030-01-24 04:00", "EndingDate": "2030-01-13 04:00"}])",
           "LastFeast", true},
          {13, "[{", "LastFeast", true},
          {13, "", "LastFeast", true},
      }) {
    SCOPED_TRACE(std::to_string(day) + ": " + remoteDates);
    now = DateTime(2030, 1, day, 12);
    Author(remoteDates);
    Restart();
    EXPECT_EQ(Event().Config ? Event().Config->TechnicalName : "", event);
    EXPECT_EQ(Event().IsActive(), isActive);
  }
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(EventsTest, StepsBelongToTheirEventAndNewOnesBeginWhereTheOthersAre) {
  BeginCandleWeek();
  auto progress = [] {
    std::vector<int> all;
    for (const auto& step : Event().EventProgressionMissions) all.push_back(step->CurrentProgress());
    return all;
  };
  using Steps = std::vector<int>;
  Restart([](auto& save) { save.CurrentEventMode = {{{"StepOfLastYear", {9000, false}}}, {}}; });
  EXPECT_EQ(progress(), (Steps{0, 0, 0, 0, 0, 0}));
  Give("Stubs", 60);
  EXPECT_EQ(progress(), (Steps{50, 60, 60, 60, 60, 60}));
  Restart([](auto& save) {
    SerializableMissionsById left;
    left.Set("CandleStep3", {60, false});
    save.CurrentEventMode->EventProgressionMissions = left;
  });
  EXPECT_EQ(progress(), (Steps{50, 60, 60, 60, 60, 60}));

  // Between two events the record waits.
  now = DateTime(2030, 3, 1);
  Restart();
  EXPECT_FALSE(Event().Config);
  SerializableFullSaveState save;
  Managers::Progression->StoreIn(save);
  EXPECT_EQ(save.CurrentEventMode->EventProgressionMissions.Find("CandleStep3")->CurrentProgress, 60);
}

TEST_F(EventsTest, TheLastStepPaysWhoeverHasItsRewardInCrystals) {
  for (bool hasHat : {false, true}) {
    SCOPED_TRACE(hasHat);
    BeginCandleWeek();
    if (hasHat) Give("HasHattedWick");
    Restart([](auto& save) { save.CurrentEventMode.reset(); });
    Give("Stubs", 750);
    EXPECT_TRUE(Event().HasProgressionMissionToClaim());
    int crystals = Has("Crystals"), hats = Has("HasHattedWick");
    for (int time = 0; time < 2; ++time) Event().ClaimEventProgressionRewards();
    EXPECT_EQ(Has("Crystals") - crystals, hasHat ? 40 + 200 : 40);
    EXPECT_EQ(Has("HasHattedWick") - hats, hasHat ? 0 : 1);
  }
}

TEST_F(EventsTest, EachDayBringsTicketsAndOneMore) {
  BeginCandleWeek();
  Restart();
  struct Case {
    TicketedMode& mode;
    const char* ticket;
    int perDay;
  };
  for (auto [mode, ticket, perDay] : {Case{Event(), "CandleWeekTicket", 3},
                                      {Errands(), "ErrandTicket", 2},
                                      {Expeditions(), "ExpeditionTicket", 2}}) {
    SCOPED_TRACE(ticket);
    now = DateTime(2030, 1, 16, 12);
    EXPECT_EQ(mode.GetEntryTickets().Amount(), perDay);
    mode.EarnExtraEntry();
    mode.EarnExtraEntry();
    EXPECT_EQ(Has(ticket), perDay + 1);
    InventoryController kept(&*Managers::SaveManager->FullSave->Inventory);
    EXPECT_EQ(kept.AmountOf(ticket), perDay + 1) << "an ad was watched for it";
    Give(ticket, -perDay);
    now = DateTime(2030, 1, 17, 3, 59);  // still the same night
    EXPECT_FALSE(mode.CanEarnExtraTicket());
    EXPECT_EQ(mode.GetEntryTickets().Amount(), 1);
    now = DateTime(2030, 1, 17, 4);  // what is left goes, and the new ones aren't lost to what happens first
    mode.EarnExtraEntry();
    EXPECT_EQ(Has(ticket), perDay + 1);
    Run(0.1);
    now = DateTime(2030, 1, 16, 12);  // a clock that is set back brings nothing
    EXPECT_EQ(mode.GetEntryTickets().Amount(), perDay + 1);
  }
}

TEST_F(EventsTest, ARunTakesItsPriceOnceAndOnlyWhenItBegins) {
  BeginCandleWeek();
  Give("Weathervane");
  Ref<AInventoryItemConfig> weathervane = FindItemConfig("Weathervane");
  auto has = [] {
    return std::tuple(Has("CandleWeekTicket"), Has("ErrandTicket"), Has("ExpeditionTicket"),
                      Has("Weathervane"));
  };
  auto leave = [] { Managers::Run->LeaveRunCleanup(); };

  EXPECT_TRUE(Event().StartEventModeRun(2, School::Ice, weathervane));
  EXPECT_FALSE(Event().StartEventModeRun(2, School::None, {})) << "pressed twice";
  EXPECT_EQ(has(), std::tuple(2, 2, 2, 0));
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 2);
  EXPECT_EQ(Managers::Run->RunSetup->CurrentAreaSetup().MajorSchool(), School::Ice);
  leave();
  EXPECT_FALSE(Event().StartEventModeRun(2, School::Ice, weathervane)) << "no weathervane is left";
  EXPECT_FALSE(Expeditions().StartRun(0, School::Ice, weathervane, true));
  EXPECT_EQ(has(), std::tuple(2, 2, 2, 0));

  for (int run = 0; run < 2; ++run, leave()) EXPECT_TRUE(Errands().StartDailyRun(0));
  EXPECT_FALSE(Errands().StartDailyRun(0)) << "no ticket is left";
  for (int run = 0; run < 2; ++run, leave()) EXPECT_TRUE(Expeditions().StartRun(0, School::None, {}, false));
  EXPECT_FALSE(Expeditions().StartRun(0, School::None, {}, false));
  EXPECT_EQ(has(), std::tuple(2, 0, 0, 0));
  EXPECT_TRUE(Expeditions().StartRun(0, School::None, {}, true)) << "free";
  EXPECT_EQ(has(), std::tuple(2, 0, 0, 0));
  leave();

  // A run that can't be costs nothing.
  Event().Config->RunComponents = {};
  EXPECT_FALSE(Event().StartEventModeRun(0));
  EXPECT_EQ(has(), std::tuple(2, 0, 0, 0));
}

// As far as the kitchen, where the loot is unpacked.
TEST_F(EventsTest, AVictoryPaysWhatOneWentFor) {
  BeginCandleWeek();
  auto& daily = *Managers::Progression->PeriodicMissionsGlobal->PeriodicMissions.At(PeriodType::Daily);
  struct Case {
    std::function<bool()> start;
    const char* loot;
    std::function<MissionPtr()> mission;
  };
  for (const auto& [start, loot, mission] :
       {Case{[] { return Event().StartEventModeRun(0); }, "Stubs",
             [] { return Event().EventAchievements->AllMissions().front(); }},
        {[] { return Expeditions().StartRun(0, School::None, {}, false); }, "Postcards",
         [] { return Expeditions().Missions->AllMissions().front(); }},
        {[] { return Errands().StartDailyRun(0); }, "Marrow", [&] { return daily.XpMissions.front(); }}}) {
    SCOPED_TRACE(loot);
    int before = Has(loot), progress = mission()->CurrentProgress();
    Managers::GlobalUi->ForgetPopups();  // nobody goes anywhere while he reads
    ASSERT_TRUE(start());
    for (int i = 0; i < 300 && !Managers::Run->CurrentRoomStartTime; ++i) Run(0.1);
    ASSERT_TRUE(Managers::Run->CurrentRoomStartTime);
    Managers::Player->InRunInventory->UpdateItemAmount(loot, 5, false);
    Managers::Run->RunEndWin();
    Run(5);
    Managers::Run->ValidateRunResult(false);
    Run(3);
    EXPECT_EQ(Managers::Run->CurrentRunState(), CurrentRunState::None);
    EXPECT_GE(Has(loot), before + 5);
    EXPECT_TRUE(mission()->IsValidated() || mission()->CurrentProgress() > progress);
  }
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(EventsTest, TheDayHasOnePlaceAndOneSchoolForEverybody) {
  auto today = [](DateTime& clock, DateTime time) {
    clock = time;
    DeterministicRandom::Other.Initialize(static_cast<int>(time.Ticks()));  // whatever was drawn before
    return std::pair(Errands().GetCurrentSchool(), Errands().GetCurrentBiome()->Id());
  };
  auto evening = today(now, {2030, 1, 15, 20}), night = today(now, {2030, 1, 16, 3, 59}),
       morning = today(now, {2030, 1, 16, 4});
  EXPECT_EQ(evening, night);
  EXPECT_NE(night.first, morning.first);
  Restart([](auto& save) { save.Inventory->StackableItems.pop_back(); });
  EXPECT_EQ(morning, today(now, {2030, 1, 17, 1}));

  std::set<School> schools;
  std::set<std::string> places;
  for (int day = 0; day < 30; ++day) {
    auto [school, place] = today(now, DateTime(2030, 2, 1, 12).AddDays(day));
    schools.insert(school);
    places.insert(place);
  }
  EXPECT_EQ(schools.size(), Errands().Config->SchoolsRotationOrder.size());
  EXPECT_EQ(places, (std::set<std::string>{"AtticBelow", "Cellars", "WashHouse"}));
}

TEST_F(EventsTest, ExpeditionsTakeTurnsAndEachBeginsAnew) {
  Restart();
  auto& first = Expeditions();
  DateTime start = first.GetCurrentPeriodStartDate();
  now = start.AddDays(14) - Duration{1};
  Restart();
  const auto& product = Expeditions().Config->EventShopItems.front();
  auto name = [] { return Expeditions().GetCurrentEventConfig().RunComponents.Specifics()->Id(); };
  auto play = [] {
    Give("Postcards", 30);
    Managers::CashShop->GetItemController(Expeditions().Config->EventShopItems.front())->HasBeenPurchased(2);
    Expeditions().Missions->AllMissions().front()->DevCheatValidateMission();
  };
  auto hasPlayed = [&] {
    Run(0.1);
    return std::tuple(Has("Postcards"),
                      Managers::CashShop->GetItemController(product)->PurchasesDuringCurrentPeriod,
                      Expeditions().Missions->HasRewardsToClaim());
  };
  play();
  Restart();
  EXPECT_EQ(hasPlayed(), std::tuple(30, 2, true)) << "the same turn";
  std::string before = name();

  // While the game runs.
  now = start.AddDays(14);
  int told = 0;
  Expeditions().OnBiWeeklyEventUpdated += {&listener, [&](auto&) { ++told; }};
  EXPECT_NE(name(), before);
  EXPECT_EQ(Expeditions().GetRemainingTimeForCurrentEvent(), Duration::OfDays(14));
  EXPECT_EQ(hasPlayed(), std::tuple(0, 0, false));
  told = 0;
  play();
  EXPECT_GT(told, 0) << "of the new missions, too";

  // While it was closed: the shop of the new start remembers what the old one sold.
  now = start.AddDays(28);
  Restart();
  EXPECT_EQ(hasPlayed(), std::tuple(30, 2, true)) << "the clock may only be ahead";
  EXPECT_EQ(name(), before) << "two take turns";
  EXPECT_EQ(hasPlayed(), std::tuple(0, 0, false));

  now = DateTime(2020, 1, 1);  // before the first
  EXPECT_EQ(Expeditions().GetCurrentEventConfig().RunComponents.Specifics()->Id(), "WrongTurn");
}

TEST_F(EventsTest, WhoeverLooksAtAnExpeditionThatIsAheadKeepsTheRunningOne) {
  Restart();
  now = Expeditions().GetCurrentPeriodStartDate().AddDays(15);
  Restart();
  Expeditions().GetCurrentEventConfig();
  Give("Postcards", 200);
  Expeditions().Missions->AllMissions().front()->DevCheatValidateMission();
  auto today = now;
  now = today.AddDays(14);
  Restart();
  Expeditions().GetCurrentEventConfig();
  EXPECT_EQ(Has("Postcards"), 0);
  Give("Postcards", 5);
  for (int day : {0, 1}) {  // from the second on the clock is believed
    now = today.AddDays(day);
    Restart();
    Expeditions().GetCurrentEventConfig();
  }
  EXPECT_EQ(Has("Postcards"), 205);
  EXPECT_TRUE(Expeditions().Missions->HasRewardsToClaim());
}

TEST_F(EventsTest, ExpeditionsChangeTheirPlaceOnWednesdaysAlsoWithinATurn) {
  auto week = [this](DateTime time) {
    now = time;
    return std::pair(Expeditions().GetCurrentEventBiome()->Biomes().front()->Id(),
                     Expeditions().GetCurrentEventModifiers());
  };
  std::set<std::pair<std::string, std::vector<RunModifierType>>> weeks;
  for (int i = 0; i < 12; ++i) {
    DateTime wednesday = DateTime(2030, 1, 16, 4).AddDays(7 * i);
    auto begins = week(wednesday);
    EXPECT_EQ(begins, week(wednesday.AddDays(7) - Duration{1}));
    EXPECT_NE(NameOf(begins.second.at(0)), "");
    weeks.insert(begins);
  }
  EXPECT_GT(weeks.size(), 3u);
}

}  // namespace
}  // namespace game
