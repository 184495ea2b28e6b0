#pragma once

#include "engine/date_time.h"

namespace game {

enum class PushNotificationType {
  DailyRewardAvailable = 0,
  IdleRewardsFull = 1,
  WeeklyChallengeUpdated = 2,
  DailyChallengeUpdated = 3,
  ExplorePortal = 20,
  HelpTheGuild = 21,
  RandomReminders = 30,
  Global = 99,  // the master switch
  None = 100
};

enum class PushReminderPeriod {
  Day1RandomReminder = 0,
  Day2RandomReminder = 1,
  Day5RandomReminder = 2,
  None = 100  // not a reminder to come back
};

// Reminds the player of the game while it is not running.
class PushNotificationsManager {
 public:
  virtual ~PushNotificationsManager() = default;

  virtual void RequestNotificationPermission() = 0;
  virtual void CancelAllNotifications() = 0;
  // Replaces what is still to come of the same kind.
  virtual void ScheduleNotification(PushNotificationType type, PushReminderPeriod period,
                                    engine::DateTime fireTime) = 0;
};

}  // namespace game
