#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class LuiButton;
class UnlockableMechanicConfig;

// A picture behind the title. The player sees the one of the highest priority that he has earned.
struct TitleScreenIllustrationConfig {
  AUTHORED(engine::None, requiredUmc, priority, illustration)
  Ref<UnlockableMechanicConfig> requiredUmc;  // none: everybody
  int priority = 0;
  engine::AssetRef<engine::Sprite> illustration;
};

// Builds what the player has from his save, asks what must be asked once, and lets him in as soon as he can
// play: also offline, and with services that never answer.
class StartScreenManager : public engine::Component {
 public:
  AUTHORED(engine::Component, versionNumber, initializationStep, tapToStartLabel, loader, buttonsParent,
           chatServerButton, whatsNewButton, enterGameButton, useCloudSavesButton, backgroundIllustration,
           titleScreenIllustrations, currentEventButtonSprite)
  OPERATIONS(engine::Component, EnterGame, UseCloudSaves, OpenWhatsNewPopup, OnOpenCurrentEventShowcasePopup)

  void InitializeStartScreen();
  void EnterGame();
  void UseCloudSaves();
  void OpenWhatsNewPopup();
  void OnOpenCurrentEventShowcasePopup();

  void OnStarted() override { InitializeStartScreen(); }

  // Turns what an old save held into what there is today, each version's share once. Progression stands
  // already, and is written afterwards. When one of them fails, it must not be.
  static void ApplySaveUpgrades();
  static void Update_1_2_0_SaveData();
  static void Update_1_4_0_SaveData();
  static void Update_2_0_0_SaveData();
  static void Update_2_3_0_SaveData();
  static void Update_2_4_30_SaveData();
  static void Update_2_4_35_SaveData();
  static void Update_3_1_0_SaveData();
  static void Update_4_1_0_SaveData();

 private:
  Ref<engine::Label> versionNumber, initializationStep;
  Ref<engine::SceneObject> tapToStartLabel, loader, buttonsParent, chatServerButton, whatsNewButton;
  Ref<LuiButton> enterGameButton, useCloudSavesButton;
  Ref<engine::Image> backgroundIllustration;
  std::vector<TitleScreenIllustrationConfig> titleScreenIllustrations;
  Ref<LuiButton> currentEventButtonSprite;

  bool _hasEntered = false;

  void RestoreEquippedCharacter() const;
  void InitializeProgression() const;
  void SetTitleScreenIllustration();
  void DisplayLoadingUi(bool isLoading);
  Routine ShowThatItIsReady();
  void ShowStep(const char* text, const char* logged);

  Routine HandleSequencedInitialization();
  Routine GatherConsent();
  Routine CheckForUpdates();
  void UpgradeSave() const;
  Routine WaitForStore();
  void TellGearLevels() const;
  void SaveOnce() const;
  void SetupCurrentEventButton();
  void ShowNotices();
  void TellWhenHeard(std::function<void(StartScreenManager&)> tell);
  Routine Resume();
};

}  // namespace game
