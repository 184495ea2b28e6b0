#pragma once

namespace game {

enum class PushNotificationType {
  DailyRewardAvailable = 0,
  IdleRewardsFull = 1,
  WeeklyChallengeUpdated = 2,
  DailyChallengeUpdated = 3,
  ExplorePortal = 20,
  HelpTheGuild = 21,
  RandomReminders = 30,  // the switch of all reminders
  Global = 99,           // the master switch
  None = 100
};

// After how many days of absence.
enum class PushReminderPeriod {
  Day1RandomReminder = 0,
  Day2RandomReminder = 1,
  Day5RandomReminder = 2,
  None = 100  // no reminder
};

}  // namespace game
