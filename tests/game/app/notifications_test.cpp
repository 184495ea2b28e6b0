// What the phone shows while nobody plays.
#include <map>
#include <set>
#include <sstream>

#include "engine/clock.h"
#include "game/app/push_notifications_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::DateTime;
using Type = PushNotificationType;
using Period = PushReminderPeriod;

struct NotificationsTest : ServicesTest {
  NotificationsTest() {
    Start(R"({"platform": "android"})");
    Give("BeatIntroduction");
  }
  static PushNotificationsManager& Manager() { return *Managers::PushNotifications; }

  // "200 at 2024-05-08 18:00", by their times.
  static std::string Pending() {
    std::map<std::string, int> pending;
    for (const auto& call : StandIn::CallsOf("notifications")) {
      auto name = call["call"];
      if (name == "cancelAll") pending.clear();
      if (name == "cancel") std::erase_if(pending, [&](auto& entry) { return entry.second == call["id"]; });
      if (name == "send") pending[call["at"]] = call["id"];
    }
    std::string text;
    for (const auto& [time, id] : pending) text += fmt::format("{} at {}\n", id, time);
    return text;
  }
};

TEST_F(NotificationsTest, AnIdIsMadeOfKindAndPeriod) {
  struct {
    Type type;
    Period period;
    int number;
  } cases[] = {{Type::WeeklyChallengeUpdated, Period::Day1RandomReminder, 200},
               {Type::ExplorePortal, Period::Day5RandomReminder, 2002},
               {Type::HelpTheGuild, Period::Day1RandomReminder, 2100},
               {Type::IdleRewardsFull, Period::None, 1100},
               {Type::DailyRewardAvailable, Period::None, 100},
               {Type::DailyRewardAvailable, Period::Day2RandomReminder, 1}};
  for (auto& [type, period, number] : cases) {
    EXPECT_EQ((PushNotificationId{type, period}.ToNumber()), number);
    auto read = Manager().IdOf(number);
    EXPECT_EQ(read.Type, type) << number;
    EXPECT_EQ(read.Period, period) << number;
  }
}

TEST_F(NotificationsTest, ThreeRemindersComeAndOnWednesdaysItIsTheNewWeek) {
  struct {
    DateTime date;
    const char* days[3];
    int wednesday;                                                                     // which of them is one
  } cases[] = {{{2024, 5, 10, 2, 0}, {"2024-05-10", "2024-05-11", "2024-05-14"}, -1},  // still Thursday
               {{2024, 5, 10, 12, 0}, {"2024-05-11", "2024-05-12", "2024-05-15"}, 2},
               {{2024, 5, 7, 12, 0}, {"2024-05-08", "2024-05-09", "2024-05-12"}, 0}};
  for (auto& c : cases) {
    now = c.date;
    for (int start = 0; start < 2; ++start) {  // the second takes the place of the first
      Manager().HandleRandomReminders();
      std::istringstream lines(Pending());
      std::set<int> kinds;
      for (int i = 0; i < 3; ++i) {
        int number = 0;
        std::string at, day, hour;
        ASSERT_TRUE(lines >> number >> at >> day >> hour);
        auto id = Manager().IdOf(number);
        EXPECT_EQ(day + " " + hour, std::string(c.days[i]) + " 18:00");
        EXPECT_EQ(id.Period, static_cast<Period>(i));
        EXPECT_EQ(id.Type == Type::WeeklyChallengeUpdated, i == c.wednesday);
        kinds.insert(static_cast<int>(id.Type));
      }
      EXPECT_EQ(kinds.size(), 3u);
      std::string more;
      EXPECT_FALSE(lines >> more) << more;
    }
  }
  Managers::Settings->SetSpecificNotificationPermission(Type::Global, false);
  EXPECT_EQ(Pending(), "");
  Manager().HandleRandomReminders();
  EXPECT_EQ(Pending(), "");
}

TEST_F(NotificationsTest, WhoSwitchesOneKindOffHearsNoMoreOfIt) {
  auto& settings = *Managers::Settings;
  DateTime first(2024, 5, 8, 10, 0), second(2024, 5, 9, 10, 0);
  Manager().ScheduleNotification(Type::IdleRewardsFull, Period::None, first);
  Manager().ScheduleNotification(Type::IdleRewardsFull, Period::None, second);
  EXPECT_EQ(Pending(), "1100 at 2024-05-09 10:00\n");
  settings.SetSpecificNotificationPermission(Type::RandomReminders, false);
  EXPECT_EQ(Pending(), "1100 at 2024-05-09 10:00\n") << "it is no reminder";
  settings.SetSpecificNotificationPermission(Type::IdleRewardsFull, false);
  EXPECT_EQ(Pending(), "");
  Manager().ScheduleNotification(Type::IdleRewardsFull, Period::None, first);
  EXPECT_EQ(Pending(), "");

  // The reminder of the second day has the Pot's place.
  settings.SetSpecificNotificationPermission(Type::RandomReminders, true);
  Manager().ScheduleNotification(Type::HelpTheGuild, Period::Day2RandomReminder, first);
  settings.SetSpecificNotificationPermission(Type::IdleRewardsFull, true);
  settings.SetSpecificNotificationPermission(Type::IdleRewardsFull, false);
  EXPECT_EQ(Pending(), "2101 at 2024-05-08 10:00\n");
  settings.SetSpecificNotificationPermission(Type::RandomReminders, false);
  EXPECT_EQ(Pending(), "");
}

TEST_F(NotificationsTest, WhoWantsOnlyThePotsNoticeKeepsItWhenHeStartsAgain) {
  now = {2024, 5, 8, 12};
  auto& settings = *Managers::Settings;
  Manager().ScheduleNotification(Type::IdleRewardsFull, Period::None, {2024, 5, 9, 10});
  settings.SetSpecificNotificationPermission(Type::RandomReminders, false);
  Manager().HandleRandomReminders();
  EXPECT_EQ(Pending(), "1100 at 2024-05-09 10:00\n");
  settings.SetSpecificNotificationPermission(Type::RandomReminders, true);
  Manager().HandleRandomReminders();
  EXPECT_EQ(Pending().find("1100"), std::string::npos) << "they share the place";
}

TEST_F(NotificationsTest, ThePlayerWhoComesBackThroughOneIsCounted) {
  Start(R"({"platform": "android", "notifications": {"lastOpenedId": {"answer": 1100}}})");
  app->GoToBackground();
  app->ComeBack();
  Run(0.2);
  EXPECT_EQ(LastCallOf("notifications")["call"], "cancel");
  EXPECT_EQ(LastCallOf("notifications")["id"], 1100);
}

}  // namespace
}  // namespace game
