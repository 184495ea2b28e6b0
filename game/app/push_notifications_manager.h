#pragma once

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

// Reminds the player of the game while it is not running.
class PushNotificationsManager {
 public:
  virtual ~PushNotificationsManager() = default;

  virtual void RequestNotificationPermission() = 0;
  virtual void CancelAllNotifications() = 0;
};

}  // namespace game
