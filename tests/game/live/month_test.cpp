// A month with a session a day: over each morning at four, the turn of weeks, seasons and expeditions, an
// event, and a clock that is set back. Whatever can be claimed is claimed, and always twice.
#include <map>

#include "engine/clock.h"
#include "game/live/battle_pass_controller.h"
#include "game/live/idle_rewards_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/daily_mode_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "tests/game/app/test_analytics.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

// Who paid how much of what.
using Payments = std::map<std::string, std::map<std::string, int>>;

struct Bookkeeper : TestAnalytics {
  Payments paid;
  void OnItemAcquired(const AInventoryItemConfig& item, int amount, const std::string& origin) override {
    bool isMaterial = item.Id() == "Cloth" || item.Id() == "Leather" || item.Id() == "Brass";
    paid[origin][isMaterial ? "Materials" : item.Id()] += amount;
  }
};

class MonthTest : public ScreensTest {
 protected:
  MonthTest() {
    now = first;
    Managers::Progression->Initialize({});  // nobody has played before
    for (int chapter = 1; chapter <= 4; ++chapter) Give("BeatChapter" + std::to_string(chapter));
    StartAgain();
  }

  static constexpr int Days = 30;
  const DateTime first{2026, 12, 10, 4};  // a Thursday
  Bookkeeper books;
  std::map<std::string, int> tickets;

  void StartAgain() {
    Restart();
    Run(0.05);
  }

  void UseTickets(const TicketedMode& mode) {
    const auto& ticket = mode.GetEntryTickets().Id();
    mode.EarnExtraEntry();
    if (int left = Has(ticket)) {
      tickets[ticket] += left;
      Give(ticket, -left);
    }
  }

  void PlayAndClaim() {
    auto& progression = *Managers::Progression;
    progression.DailyRewards->ClaimCurrentDayReward();
    progression.IdleRewards->ClaimPendingRewards();
    for (auto& [type, board] : progression.PeriodicMissionsGlobal->PeriodicMissions) {
      board->RefreshIfNecessary();  // as it is opened
      for (auto& task : board->XpMissions)
        if (!task->IsValidated()) task->DevCheatValidateMission();
      board->ClaimMissionReward(board->XpMissions.front());
      board->ClaimAllXpMissions();
      board->ClaimAllRewardMissions();
    }
    progression.CurrentBattlePass->ClaimAllAvailableLevelRewards();
    UseTickets(*progression.DailyMode);

    auto& expeditions = *progression.BiWeeklyEvent;
    expeditions.GetCurrentEventConfig();
    for (auto& mission : expeditions.Missions->AllMissions())
      if (!mission->IsValidated()) mission->DevCheatValidateMission();
    expeditions.Missions->ClaimMissions(MissionsToClaim(expeditions.Missions->AllMissions()));
    UseTickets(expeditions);

    if (auto& event = *progression.EventMode; event.IsActive()) {
      Give("Stubs", 40);
      event.ClaimEventProgressionRewards();
      UseTickets(event);
    }
    Ui().CloseAllPopups();
  }

  static void Add(std::map<std::string, int>& sum, const std::vector<RewardConfig>& rewards, int times = 1) {
    for (const auto& reward : rewards) sum[reward.ItemId()] += reward.RewardAmount() * times;
  }
};

TEST_F(MonthTest, EverythingIsPaidOnceAndNothingIsLost) {
  // From the first moment of a day to its last.
  constexpr int Minutes[] = {0, 1439, 480, 0, 700, 1439, 1439};
  for (int day = 0; day < Days; ++day) {
    SCOPED_TRACE(day);
    now = first.AddDays(day) + Duration::OfMinutes(Minutes[day % std::size(Minutes)]);
    if (day % 3) StartAgain();  // sometimes the game stays open overnight
    for (int time = 0; time < 2; ++time) PlayAndClaim();
    StartAgain();
    PlayAndClaim();

    if (day != 14) continue;
    // Two days back, into the week before.
    auto paid = books.paid;
    auto used = tickets;
    now = now.AddDays(-2);
    for (int time = 0; time < 2; ++time, StartAgain()) PlayAndClaim();
    EXPECT_EQ(books.paid, paid);
    EXPECT_EQ(tickets, used);
  }

  const auto& progression = *Managers::Progression;
  Payments expected;
  const auto& gifts = *progression.DailyRewards->Config;
  Add(expected["DailyRewards"], gifts.OneTimeRewards);
  for (size_t day = gifts.OneTimeRewards.size(); day < Days; ++day)
    Add(expected["DailyRewards"],
        {gifts.CyclingRewards[(day - gifts.OneTimeRewards.size()) % gifts.CyclingRewards.size()]});
  for (auto [period, name, times] :
       {std::tuple(PeriodType::Daily, "Daily-missions", Days), {PeriodType::Weekly, "Weekly-missions", 5}}) {
    const auto& board = *progression.PeriodicMissionsGlobal->PeriodicMissions.At(period);
    for (const auto* missions : {&board.XpMissions, &board.RewardMissions})
      for (const auto& mission : *missions) Add(expected[name], mission->Config->Rewards(), times);
  }
  for (const auto& mission : progression.BiWeeklyEvent->Missions->AllMissions())
    Add(expected["Achievements"], mission->Config->Rewards(), 3);
  for (const auto& step : progression.EventMode->EventProgressionMissions)
    Add(expected["CandleWeek-ProgressionMissions"], step->Config->Rewards());
  for (auto [season, pages] :
       {std::pair("battlePass_38", 8), {"battlePass_39", 4}})  // from 20 days, and from 10
    for (int page = 0; page < pages; ++page)
      Add(expected[season], progression.CurrentBattlePass->Config->BattlePassLevels[page].FreeRewards);
  // 25 full pots, and after four nights of one minute the unit that had begun.
  expected["IdleRewards"] = {{"Marrow", 25 * 48 + 4}, {"Chalk", 25}};
  for (const auto& [origin, items] : expected) EXPECT_EQ(books.paid[origin], items) << origin;
  EXPECT_EQ(Has("Postcards"), expected["Achievements"]["Postcards"] / 3) << "of the last expedition only";
  EXPECT_EQ(tickets,
            (std::map<std::string, int>{
                {"CandleWeekTicket", 14 * 4}, {"ErrandTicket", Days * 3}, {"ExpeditionTicket", Days * 3}}));
  EXPECT_EQ(errors, std::vector<std::string>());
}

// Whoever once plays a year ahead isn't kept waiting until then. His clock is believed on its second day.
TEST_F(MonthTest, AClockThatWasFarAheadStopsNothing) {
  PlayAndClaim();
  now = first.AddDays(400);
  StartAgain();
  PlayAndClaim();
  Give("HasWhistledForAd");
  for (int day : {1, 2}) {
    now = first.AddDays(day);
    StartAgain();
    PlayAndClaim();
  }

  now = first.AddDays(3);
  StartAgain();
  books.paid.clear();
  tickets.clear();
  PlayAndClaim();
  for (const char* origin : {"DailyRewards", "Daily-missions", "IdleRewards"})
    EXPECT_FALSE(books.paid[origin].empty()) << origin;
  EXPECT_EQ(tickets["ErrandTicket"], 3);
  EXPECT_EQ(tickets["ExpeditionTicket"], 3);
  EXPECT_TRUE(Managers::Progression->Pets->IsFreeCapsuleDue());
  auto& expeditions = *Managers::Progression->BiWeeklyEvent;
  EXPECT_FALSE(expeditions.WasInPreviousPeriod(expeditions.LastUpdateTime));
  now = first.AddDays(16);
  EXPECT_TRUE(expeditions.WasInPreviousPeriod(expeditions.LastUpdateTime));
}

}  // namespace
}  // namespace game
