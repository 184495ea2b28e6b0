// What the settings offer for the player's save, account and run.
#include "engine/app/clipboard.h"
#include "engine/guid.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/links/chat_server.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/push_notifications_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/settings_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/floors/floor_manager.h"
#include "game/floors/single_room_config.h"
#include "game/hub/settings_ui_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/run_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/localized_label.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

namespace {
bool IsInRun() { return Managers::Run && Managers::Run->CurrentRunState() == CurrentRunState::InRun; }
bool IsSignedIn() { return Managers::HalcyonServices->IsAuthenticated(); }
}  // namespace

void SettingsUiHandler::InitializeSaveDataButtons() {
  SetShown(_playerIdGroup, IsSignedIn());
  if (_playerId && IsSignedIn()) _playerId->Text = Managers::HalcyonServices->PlayerId();
  SetShown(_cloudSyncButton,
           Managers::PlatformUtilities && Managers::PlatformUtilities->HasCloudSavesEnabled());
  SetShown(_accountLinksButton, Managers::Settings->GetLoginType() == LoginType::HalcyonAccount);
  for (auto& button : _runButtons) button->SetActive(IsInRun());
}

// A run that goes on would be saved into the new game.
void SettingsUiHandler::OnResetSave() {
  Managers::GlobalUi->OpenYesNoPopup(_resetWarning.Text(),
                                     [] {
                                       if (IsInRun()) Managers::Run->LeaveRunCleanup();
                                       Managers::SaveManager->InitializeSaveDataAsNew();
                                       Managers::SaveManager->SaveCurrentProgressionInLocal();
                                       Managers::SceneLoad->LoadSceneAsync("StartScreen", true);
                                     },
                                     {});
}
void SettingsUiHandler::OnRestoreBackupSave() {
  Managers::GlobalUi->OpenYesNoPopup(
      _restoreWarning.Text(),
      [] { Managers::SaveManager->StartRoutine(Managers::SaveManager->UseBackupSaveFile({})); }, {});
}

void SettingsUiHandler::OnSyncProgressionData() { Managers::Settings->SyncProgressionData(); }
void SettingsUiHandler::RestorePurchasedProducts() { Managers::Settings->RestorePurchasedProducts(); }
void SettingsUiHandler::OnOpenHalcyonAccountLinks() {
  Managers::GlobalUi->InstantiatePopup("Popup - HalcyonAccountLinks");
}
void SettingsUiHandler::OnCopyPlayerIdToClipboard() {
  if (IsSignedIn()) Clipboard::Copy(Managers::HalcyonServices->PlayerId());
}
void SettingsUiHandler::OnRequestNotificationPermission() {
  Managers::Analytics->InitializeMessaging();
  Managers::PushNotifications->RequestNotificationPermission();
}
void SettingsUiHandler::OnDeletePersonalUserData() {
  Managers::Analytics->DeleteUserData();
  Managers::GlobalUi->OpenSimplePopup(_personalDataDeletedMessage.Text());
}
void SettingsUiHandler::OnDeleteOngoingRunSave() { Managers::SaveManager->ClearOngoingRunData(); }
void SettingsUiHandler::OnDeleteHalcyonCloudSave() { Managers::SaveManager->DeleteHalcyonCloudSave(); }

void SettingsUiHandler::OnAbandonRun() { Managers::Run->AbandonRun(); }
void SettingsUiHandler::OnUnstuck() {
  auto room = IsInRun() ? CurrentRoom() : nullptr;
  if (!room || room->DefaultRewardSpawnPositions.empty()) return;
  auto fighter = CurrentPlayerFighter();
  fighter->Movement->TeleportToPosition(room->DefaultRewardSpawnPositions.front()->Position());
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
}

void SettingsUiHandler::OnOpenDeveloperPanel() { Managers::GlobalUi->InstantiatePopup("DeveloperPanel"); }

void SettingsUiHandler::OnSecretOptionsButtonActivationClicked() {
  if (++_clicks != _secretPanelClicks) return;
  SetShown(_secretPanel, true);
  SetShown(_supportButton, ChatServerManager::CanUpload());
  if (!_restoreBackupButton) return;
  _restoreBackupButton->SetActive(false);
  // The cloud may take longer than the player stays here.
  Managers::SaveManager->StartRoutine(Managers::SaveManager->HasBackupSaveFile(
      [button = _restoreBackupButton](bool hasBackup) { SetShown(button, hasBackup); }, {}));
}

void SettingsUiHandler::OpenSaveFileCase() {
  _supportButton->SetUsable(false);
  _caseId = NewGuid();
  ChatServerManager::OnUploadEnded += {this, &SettingsUiHandler::OnSaveFileSent};
  Managers::SaveManager->SendSaveFileToChatServer(_caseId, "Secret menu send save file button");
}
void SettingsUiHandler::OnSaveFileSent(const std::string& message, bool isThere) {
  if (message.find(_caseId) == message.npos) return;  // the game itself reports saves that it can't read
  ChatServerManager::OnUploadEnded -= {this, &SettingsUiHandler::OnSaveFileSent};
  if (!isThere) {
    _supportButton->SetUsable(true);
    return Managers::GlobalUi->OpenLateAnswer(
        [text = _uploadFailedMessage.Text()] { Managers::GlobalUi->OpenSimplePopup(text); });
  }
  _supportButton->Owner().GetInChildren<LocalizedLabel>().Text = {};  // the number stays
  _supportButton->InitializeContentWithText(_caseId, false);
}

}  // namespace game
