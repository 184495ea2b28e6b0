#include "game/app/push_notifications_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/clock.h"
#include "engine/enum_names.h"
#include "engine/settings_store.h"
#include "engine/template.h"
#include "engine/text/languages.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/time/time_utils.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/ui/widgets/lui_toggle.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PushNotificationsManager);
REGISTER_TYPE(PushNotificationPermissionUiHandler);

namespace {

constexpr int NoId = -1;

std::string StoredId(int key) { return fmt::format("notification_id_for_type_{}", key); }
bool IsWanted(const PushNotificationId& id) {
  const auto& settings = *Managers::Settings;
  return settings.HasSpecificNotificationPermission(PushNotificationType::Global) &&
         settings.HasSpecificNotificationPermission(id.Switch());
}
int KeyOf(PushNotificationType type, PushReminderPeriod period) {
  return period == PushReminderPeriod::None ? static_cast<int>(type) : static_cast<int>(period);
}

}  // namespace

// Two digits at least for each: 2002 is the third reminder, to explore the portal, and 1100 no reminder.
int PushNotificationId::ToNumber() const {
  return std::stoi(fmt::format("{:02}{:02}", static_cast<int>(Type), static_cast<int>(Period)));
}

// 2100 could be read as either: only what can be a reminder is one.
PushNotificationId PushNotificationsManager::IdOf(int number) const {
  PushNotificationId reminder{static_cast<PushNotificationType>(number / 100),
                              static_cast<PushReminderPeriod>(number % 100)};
  const auto* config = Find(reminder.Type);
  if (config && (config->IsRandomReminder || reminder.Type == PushNotificationType::WeeklyChallengeUpdated))
    return reminder;
  return {static_cast<PushNotificationType>(number / 1000), PushReminderPeriod::None};
}

void PushNotificationsManager::OnCreated() {
  Managers::PushNotifications = this;
  if (Managers::PlatformUtilities) Managers::PlatformUtilities->InitializeNotificationCenter();
  World::Current().Paused += {this, &PushNotificationsManager::HearPause};
}

void PushNotificationsManager::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  using enum PushNotificationType;
  for (auto type : {DailyRewardAvailable, IdleRewardsFull, WeeklyChallengeUpdated, DailyChallengeUpdated,
                    ExplorePortal, HelpTheGuild, RandomReminders, Global})
    if (std::ranges::count(_configurations, type, &PushNotificationConfiguration::NotificationType) != 1)
      tell(fmt::format("_configurations needs {} once", NameOf(type)));
}

const PushNotificationConfiguration* PushNotificationsManager::Find(PushNotificationType type) const {
  auto found = std::ranges::find(_configurations, type, &PushNotificationConfiguration::NotificationType);
  return found == _configurations.end() ? nullptr : &*found;
}
const PushNotificationConfiguration& PushNotificationsManager::GetNotificationConfig(
    PushNotificationType type) const {
  if (const auto* found = Find(type)) return *found;
  throw ArgumentOutOfRange("type", type, "has no configuration");
}

// Scheduling.

void PushNotificationsManager::ScheduleNotification(PushNotificationType type, PushReminderPeriod period,
                                                    DateTime fireTime) {
  int key = KeyOf(type, period);
  PushNotificationId id{type, period};
  int waiting = SettingsStore::Current().GetInt(StoredId(key), NoId);
  // Where it has no right to come, what the player does want stays.
  if (IsWanted(id) || (waiting != NoId && !IsWanted(IdOf(waiting)))) CancelNotification(key);
  if (!IsWanted(id)) return;
  const auto& config = GetNotificationConfig(type);
  Managers::PlatformUtilities->ScheduleNotification(
      id.ToNumber(), DescriptionUtils::InsertEmojis(config.Title.Text()),
      DescriptionUtils::InsertEmojis(config.Description.Text()), fireTime);
  SettingsStore::Current().Set(StoredId(key), id.ToNumber());
}

void PushNotificationsManager::HandleRandomReminders() {
  if (!_remindersUmc->IsUnlocked()) return;
  std::vector<const PushNotificationConfiguration*> candidates;
  for (const auto& config : _configurations)
    if (config.IsRandomReminder && (!config.RequiredUmc || config.RequiredUmc->IsUnlocked()))
      candidates.push_back(&config);

  using enum PushReminderPeriod;
  auto today = TimeUtils::AdjustedDate(GameClock.LocalNow());
  for (auto [period, days] :
       {std::pair(Day1RandomReminder, 1), {Day2RandomReminder, 2}, {Day5RandomReminder, 5}}) {
    auto day = today + Duration::OfDays(days);
    const auto* reminder = day.DayOfWeek() == TimeUtils::WeeklyResetDay
                               ? &GetNotificationConfig(PushNotificationType::WeeklyChallengeUpdated)
                               : RandomElement(candidates);
    if (!reminder) continue;
    std::erase(candidates, reminder);  // never the same twice
    ScheduleNotification(reminder->NotificationType, period, day + Duration::OfHours(_reminderHour));
  }
}

void PushNotificationsManager::CancelNotification(int key) {
  auto& store = SettingsStore::Current();
  int id = store.GetInt(StoredId(key), NoId);
  if (id == NoId) return;
  Managers::PlatformUtilities->CancelScheduledNotification(id);
  store.Delete(StoredId(key));
}

// What waits in a place may belong to another kind than the place.
void PushNotificationsManager::CancelNotificationsOf(PushNotificationType permission) {
  for (const auto& config : _configurations) {
    int key = static_cast<int>(config.NotificationType);
    int id = SettingsStore::Current().GetInt(StoredId(key), NoId);
    if (id != NoId && IdOf(id).Switch() == permission) CancelNotification(key);
  }
}

void PushNotificationsManager::CancelAllNotifications() {
  Managers::PlatformUtilities->CancelAllNotifications();
}

// The phone.

void PushNotificationsManager::RequestNotificationPermission() {
  auto& centre = *Services::Current().Notifications;
  centre.Initialize("default", "Notifications", "Main notifications");
  centre.RequestPermission();
}

void PushNotificationsManager::CheckIfOpenedFromNotification() {
  StartRoutine(Managers::PlatformUtilities->QueryLastRespondedNotification([this](std::optional<int> number) {
    if (!number) return;
    auto id = IdOf(*number);
    Managers::PlatformUtilities->CancelReceivedNotification(*number);
    Managers::Analytics->HasOpenedAppFromNotification(id.Type, id.Period);
  }));
}

// The settings.

void PushNotificationPermissionUiHandler::OnStarted() {
  _toggle->InitializeToggleState(Managers::Settings->HasSpecificNotificationPermission(_type));
  _toggle->OnValueChanged += {this, &PushNotificationPermissionUiHandler::Change};
  LanguageTable::Current().Changed += {this, &PushNotificationPermissionUiHandler::WriteLabel};
  WriteLabel();
}

void PushNotificationPermissionUiHandler::WriteLabel() {
  _label->Text = Managers::PushNotifications->GetNotificationConfig(_type).Permission.Text();
}

void PushNotificationPermissionUiHandler::Change(bool isOn) {
  Managers::Settings->SetSpecificNotificationPermission(_type, isOn);
}

void PushNotificationPermissionUiHandler::OnUpdate() {
  constexpr auto Master = PushNotificationType::Global;
  _toggle->Get<Toggle>().IsInteractable =
      _type == Master || Managers::Settings->HasSpecificNotificationPermission(Master);
}

}  // namespace game
