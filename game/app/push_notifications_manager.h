#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/date_time.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/push_notification_type.h"

namespace game {

class LuiToggle;
class UnlockableMechanicConfig;

struct PushNotificationConfiguration {
  AUTHORED(engine::None, NotificationType, Title, Description, Permission, RequiredUmc, IsRandomReminder)
  PushNotificationType NotificationType = PushNotificationType::None;
  engine::LocalizedText Title, Description;   // with emojis
  engine::LocalizedText Permission;           // beside its switch
  Ref<UnlockableMechanicConfig> RequiredUmc;  // to remind of it; none: always
  bool IsRandomReminder = false;
};

// Which notice an id belongs to. Phones and players' stores hold these numbers.
struct PushNotificationId {
  PushNotificationType Type;
  PushReminderPeriod Period;

  int ToNumber() const;
  PushNotificationType Switch() const {  // that the player can turn it off with
    return Period == PushReminderPeriod::None ? Type : PushNotificationType::RandomReminders;
  }
};

// Tells the player of the game while it is not running, as far as he wants that.
class PushNotificationsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _remindersUmc, _reminderHour, _configurations)

  const PushNotificationConfiguration& GetNotificationConfig(PushNotificationType type) const;
  PushNotificationId IdOf(int number) const;

  // In place of the one before. Reminders share their places with the first kinds of other notices.
  void ScheduleNotification(PushNotificationType type, PushReminderPeriod period, engine::DateTime fireTime);
  void HandleRandomReminders();  // to come back, on the next days

  void CancelNotification(int key);
  void CancelNotificationsOf(PushNotificationType permission);  // whose switch this is
  void CancelAllNotifications();

  void RequestNotificationPermission();
  void CheckIfOpenedFromNotification();

  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<UnlockableMechanicConfig> _remindersUmc;
  int _reminderHour = 0;
  std::vector<PushNotificationConfiguration> _configurations;

  const PushNotificationConfiguration* Find(PushNotificationType type) const;
  void HearPause(bool isPaused) {
    if (!isPaused) CheckIfOpenedFromNotification();
  }
};

// The switch of one kind of notice.
class PushNotificationPermissionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _type, _toggle, _label)

  void OnStarted() override;
  void OnUpdate() override;

 private:
  PushNotificationType _type = PushNotificationType::Global;
  Ref<LuiToggle> _toggle;
  Ref<engine::Label> _label;

  void Change(bool isOn);
  void WriteLabel();
};

}  // namespace game
