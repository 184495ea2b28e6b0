#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/text/localized_text.h"
#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_toggle.h"

namespace game {

// The settings screen: shows what the player has chosen, and has the settings manager change it. Any control
// may be missing.
class SettingsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _locale, _stickStyle, _aimStyle, _resolution, _quality, _fps, _vibration,
           _skipLootAnimation, _colorblindMode, _floatingTextSize, _floatingTextAlpha, _musicVolume,
           _fxVolume, _playerIdGroup, _playerId, _cloudSyncButton, _accountLinksButton, _runButtons,
           _resetWarning, _personalDataDeletedMessage, _secretPanel, _secretPanelClicks, _restoreBackupButton,
           _restoreWarning, _supportButton, _uploadFailedMessage)
  OPERATIONS(engine::Component, OnResetSave, OnRestoreBackupSave, OnSyncProgressionData,
             OnOpenHalcyonAccountLinks, OnCopyPlayerIdToClipboard, OnRequestNotificationPermission,
             OnAbandonRun, RestorePurchasedProducts, OnDeletePersonalUserData, OnDeleteOngoingRunSave,
             OnDeleteHalcyonCloudSave, OnSecretOptionsButtonActivationClicked, OnUnstuck, OpenSaveFileCase,
             OnOpenDeveloperPanel)

  void OnStarted() override;
  void OnEnabled() override { InitializeSaveDataButtons(); }

  // What is chosen, by its place in the list.
  void OnFpsSelected(int index);
  void OnQualitySelected(int index);
  void OnResolutionSelected(int index);
  void OnStickStyleSelected(int index);
  void OnAimStyleSelected(int index);
  void OnVibrationToggled(bool isOn);
  void OnSkipLootAnimationToggled(bool isOn);
  void OnColorblindModeToggled(bool isOn);

  // What belongs to the player's save and account.
  void InitializeSaveDataButtons();
  void OnResetSave();
  void OnRestoreBackupSave();
  void OnSyncProgressionData();
  void OnOpenHalcyonAccountLinks();
  void OnCopyPlayerIdToClipboard();
  void OnRequestNotificationPermission();
  void RestorePurchasedProducts();
  void OnDeletePersonalUserData();
  void OnDeleteOngoingRunSave();
  void OnDeleteHalcyonCloudSave();

  // During a run.
  void OnAbandonRun();
  void OnUnstuck();

  void OnSecretOptionsButtonActivationClicked();
  void OpenSaveFileCase();
  void OnOpenDeveloperPanel();

 private:
  Ref<engine::Dropdown> _locale, _stickStyle, _aimStyle, _resolution, _quality, _fps;
  Ref<LuiToggle> _vibration, _skipLootAnimation, _colorblindMode;
  Ref<engine::Slider> _floatingTextSize, _floatingTextAlpha, _musicVolume, _fxVolume;

  Ref<engine::SceneObject> _playerIdGroup;
  Ref<engine::Label> _playerId;
  Ref<engine::SceneObject> _cloudSyncButton, _accountLinksButton;
  std::vector<Ref<engine::SceneObject>> _runButtons;
  engine::LocalizedText _resetWarning, _personalDataDeletedMessage;

  // For whoever is told by support where to press.
  Ref<engine::SceneObject> _secretPanel;
  int _secretPanelClicks = 7;
  Ref<engine::SceneObject> _restoreBackupButton;
  engine::LocalizedText _restoreWarning;
  Ref<LuiButton> _supportButton;  // shows what to tell those who help, once they have the save
  engine::LocalizedText _uploadFailedMessage;
  std::string _caseId;
  int _clicks = 0;

  void InitializeLocale();
  void InitializeGameplay();
  void InitializeSound();
  void InitializeQuality();
  void InitializeFloatingText();
  void WriteOptions();  // in the player's language
  void OnSaveFileSent(const std::string& message, bool isThere);

  void Bind(const Ref<engine::Dropdown>& dropdown, int index, engine::Handler<int> choose);
  void Bind(const Ref<LuiToggle>& toggle, bool isOn, engine::Handler<bool> change);
  void Bind(const Ref<engine::Slider>& slider, float value, std::function<void(float)> store,
            std::function<void(float)> preview = {});
};

}  // namespace game
