#include "game/app/push_notifications_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/player/hud/player_basic_inputs_ui_handler.h"
#include "game/player/player_manager.h"

// What the settings change outside of themselves.

namespace game {

void SettingsManager::ApplyStickStyle(StickStyle style) {
  if (Managers::Player->BasicInputsUi) Managers::Player->BasicInputsUi->SetCurrentStickStyle(style);
}
void SettingsManager::ApplyAimStyle(SkillAimStyle style) {
  Managers::Player->AutoAimEnabled = style == SkillAimStyle::AutoAim;
}
void SettingsManager::ApplyNotificationPermission(PushNotificationType type, bool permission) {
  if (!Managers::PushNotifications) return;
  auto& notifications = *Managers::PushNotifications;
  bool isMaster = type == PushNotificationType::Global;
  if (!permission)
    isMaster ? notifications.CancelAllNotifications() : notifications.CancelNotificationsOf(type);
  else if (isMaster)
    notifications.RequestNotificationPermission();
}

void SettingsManager::SyncProgressionData() {
  if (Managers::SaveManager) StartRoutine(Managers::SaveManager->SyncProgressionData());
}
void SettingsManager::RestorePurchasedProducts() { Managers::CashShop->RestorePurchasedProducts(true); }

}  // namespace game
