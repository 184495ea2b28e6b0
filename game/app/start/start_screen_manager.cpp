#include "game/app/start/start_screen_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/guid.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/analytics_manager.h"
#include "game/app/app_version.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/cloud/login_popup.h"
#include "game/app/env.h"
#include "game/app/links/chat_server.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/push_notifications_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/ads_services.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/live/red_notifications_manager.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/save/full_save.h"
#include "game/story/scenario_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/simple_popups.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(StartScreenManager);

namespace {
constexpr double OverlayFade = 0.5, PatienceWithAds = 10, PatienceWithStore = 15, DelayBeforeReady = 0.5,
                 DelayBeforeResuming = 0.5;
}  // namespace

void StartScreenManager::InitializeStartScreen() {
  versionNumber->Text = AppVersion();
  Managers::SoundManager->OnStartScreenEnter();
  SetShown(useCloudSavesButton, false);
  Managers::GlobalUi->FadeFromBlack();
  DisplayLoadingUi(true);
  SetShown(currentEventButtonSprite, false);     // until there is an event
  if (!Managers::SaveManager->FullSave) return;  // a newer game's, which has been told

  if (Managers::Run->CurrentRunState() != CurrentRunState::None) Managers::Run->LeaveRunCleanup();
  RestoreEquippedCharacter();
  InitializeProgression();
  SetTitleScreenIllustration();
  StartRoutine(HandleSequencedInitialization());
}

// An old save tells it apart from its records.
void StartScreenManager::RestoreEquippedCharacter() const {
  auto& saves = *Managers::SaveManager;
  const auto* character = saves.VersionUpgradeExtraData.Find("CurrentCharacterId");
  auto& guild = saves.FullSave->Guild;
  if (!saves.VersionUpgradeExtraData.Contains("3.1.0_upgraded") || !character || !guild) return;
  if (const auto* id = std::get_if<std::string>(character)) guild->CurrentlyEquippedCharacter = *id;
}

void StartScreenManager::InitializeProgression() const {
  auto& saves = *Managers::SaveManager;
  Managers::Progression->Initialize(*saves.FullSave);
  saves.HasInitializedProgressionObjects = true;
}

void StartScreenManager::SetTitleScreenIllustration() {
  const TitleScreenIllustrationConfig* best = nullptr;
  for (const auto& picture : titleScreenIllustrations)
    if ((!picture.requiredUmc || picture.requiredUmc->IsUnlocked()) &&
        (!best || picture.priority > best->priority))
      best = &picture;
  if (best) backgroundIllustration->Sprite = best->illustration.Load();
}

// What the player sees of all this.

void StartScreenManager::DisplayLoadingUi(bool isLoading) {
  SetShown(tapToStartLabel, false);
  enterGameButton->SetUsable(false);
  SetShown(loader, true);
  SetShown(buttonsParent, false);
  SetShown(chatServerButton, false);
  if (!isLoading) StartRoutine(ShowThatItIsReady());
}

Routine StartScreenManager::ShowThatItIsReady() {
  co_await Seconds(DelayBeforeReady);
  SetShown(tapToStartLabel, true);
  enterGameButton->SetUsable(true);
  SetShown(loader, false);
  SetShown(buttonsParent, true);
  SetShown(chatServerButton, ChatServerManager::HasInvitation());
}

void StartScreenManager::ShowStep(const char* text, const char* logged) {
  initializationStep->Text = LocalizedText("Start", text).Text();
  CrashLog::Note(logged);
}

// One after the other. None of them can keep the player out for good, apart from what only he can answer.

Routine StartScreenManager::HandleSequencedInitialization() {
  auto attempt = [this](const char* what, const auto& step) { Guarded(this, what, step); };
  ShowStep("GatheringConsent", "Starting to gather consent");
  co_await RealSeconds(OverlayFade);  // a popup that stops time would leave the screen black
  RoutineHandle consent;
  attempt("consent", [&] { consent = StartRoutine(GatherConsent()); });
  co_await Ended(consent);
  attempt("consent", [] {
    Log::Info(fmt::format("Has gathered consent: {}", Services::Current().AdsConsent->HasUserConsent()));
  });
  attempt("attribution", [] { Managers::Analytics->InitializeAttribution(); });

  ShowStep("CheckingForUpdate", "Starting to check for update");
  co_await CheckForUpdates();
  CrashLog::Note("No update, or update cancelled");

  ShowStep("ApplyingSaveUpgrade", "Applying potential save upgrade");
  UpgradeSave();
  if (EnvUtils::GetCurrentBuildType() == BuildType::Prod.InternalName)
    Managers::SaveManager->RemoveBetaSaveFiles();
  ShowStep("InitializingIAP", "Starting to initialize in app purchases");
  attempt("the store", [] { Managers::CashShop->InitializeStore(); });
  attempt("telling the levels of gear", [this] { TellGearLevels(); });
  co_await WaitForStore();
  SaveOnce();
  attempt("the player's settings", [] { Managers::Settings->HandlePlayerPrefs(); });
  attempt("red dots", [] { Managers::RedNotifications->Initialize(); });
  attempt("reminders", [] { Managers::PushNotifications->HandleRandomReminders(); });

  ShowStep("Ready", "Ready");
  SetShown(useCloudSavesButton,
           HalcyonServicesManager::IsConfigured() && !Managers::HalcyonServices->IsAuthenticated());
  attempt("the event's button", [this] { SetupCurrentEventButton(); });
  DisplayLoadingUi(false);
  ShowNotices();
}

Routine StartScreenManager::GatherConsent() {
  auto isOver = std::make_shared<bool>(false);
  auto initialize = [isOver] {
    Managers::Ads->InitializeAdsSdk([isOver] {
      *isOver = true;
      Managers::Settings->SetGatheredConsent();  // also when nobody waits for it any more
    });
  };
  if (Managers::Settings->HasGatheredConsent()) {
    initialize();
  } else {
    co_await Until([] { return !Managers::GlobalUi->IsPopupOpen(); });  // a notice from before
    auto hasAnswered = std::make_shared<bool>(false);
    auto& popup = Managers::GlobalUi->InstantiatePopup("Popup - TrackingConsentPrePopup")
                      .GetInChildren<TrackingConsentPrePopup>();
    popup.OnContinue += {this, [=] {
                           if (!std::exchange(*hasAnswered, true)) initialize();
                         }};
    co_await Until([hasAnswered] { return *hasAnswered; });
  }
  co_await UntilOrRealSeconds([isOver] { return *isOver; }, PatienceWithAds);
  if (!*isOver) {
    Log::Warning("The ads SDK initialisation timed out: the game continues without ads");
    CrashLog::Note("The ads SDK initialisation timed out: the game continues without ads");
  }
}

Routine StartScreenManager::CheckForUpdates() {
  bool isPublished = EnvUtils::GetCurrentBuildType() == BuildType::Prod.InternalName;
  if (!EnvUtils::IsInEditor() && isPublished) co_await Managers::PlatformUtilities->CheckForUpdates();
}

// When that fails, the file on the disk is all that the player has. Nobody writes over it, and nobody plays.
void StartScreenManager::UpgradeSave() const {
  auto& saves = *Managers::SaveManager;
  try {
    ApplySaveUpgrades();
  } catch (...) {
    saves.BlockSaving(SaveBlock::FailedMigration);
    auto caseId = NewGuid();
    CrashLog::Note("Failed to upgrade the save, with case id: " + caseId);
    Managers::GlobalUi->InstantiatePopup("Popup - SaveUpgradeError")
        .GetInChildren<SimplePopup>()
        .Initialize(LocalizedText("Saves", "NotUpgraded").Text(), {});
    saves.SendSaveFileToChatServer(caseId, "Error while upgrading save on version " + AppVersion());
    throw;
  }
}

Routine StartScreenManager::WaitForStore() {
  co_await UntilOrRealSeconds([] { return Managers::CashShop->IsStoreInitialized().has_value(); },
                              PatienceWithStore);
  if (Managers::CashShop->IsStoreInitialized()) {
    Log::Info("IAPs have been initialized");
  } else {
    Log::Warning("IAP initialization timed out, continuing without purchases for now");
    CrashLog::Note("IAP initialization timed out, continuing without purchases for now");
  }
}

void StartScreenManager::TellGearLevels() const {
  int highest = 0;
  for (const auto& [slot, level] : Managers::Progression->Gear->GearLevelBySlot)
    highest = std::max(highest, level);
  Managers::GameMetrics->HandleEvent(GameMetricType::GearMaxLevelUp,
                                     MaxGearLevelUpMetricSpecifications(highest));
}

void StartScreenManager::SaveOnce() const {
  auto& saves = *Managers::SaveManager;
  saves.AllowSaving(SaveBlock::Upgrade);
  saves.WriteDefaultSaveFile();
}

namespace {
Ref<EventModeConfig> ActiveEvent() {
  const auto& event = Managers::Progression->EventMode;
  return event->IsActive() ? event->Config : Ref<EventModeConfig>();
}
}  // namespace

// An event shows itself once, and then to whoever asks.
void StartScreenManager::SetupCurrentEventButton() {
  auto event = ActiveEvent();
  if (!event) return;
  SetShown(currentEventButtonSprite, true);
  Instantiate(*event->StartScreenButtonGraphics.Load(), &currentEventButtonSprite->Owner());
  if (SettingsManager::HasSeenWhatsNewPopup(event->TechnicalName)) return;
  TellWhenHeard([event](auto& screen) {
    screen.OnOpenCurrentEventShowcasePopup();
    SettingsManager::SetHasSeenWhatsNewPopup(event->TechnicalName, true);
  });
}

// Another notice may still lie there. Whoever has gone on is told the next time.
void StartScreenManager::TellWhenHeard(std::function<void(StartScreenManager&)> tell) {
  Managers::GlobalUi->OfferInThisScene([screen = Ref(this), tell = std::move(tell)] {
    if (screen && !screen->_hasEntered) tell(*screen);
  });
}

void StartScreenManager::OnOpenCurrentEventShowcasePopup() {
  if (auto event = ActiveEvent()) Managers::GlobalUi->InstantiatePopup(event->StartScreenShowcasePopup);
}

// One at most.
void StartScreenManager::ShowNotices() {
  const auto& version = Managers::Settings->WhatsNewPopupVersion;
  SetShown(whatsNewButton, !version.empty() && !ActiveEvent());
  bool hasNews = !version.empty() && !ActiveEvent() && !SettingsManager::HasSeenWhatsNewPopup(version);
  TellWhenHeard([hasNews](auto& screen) {
    if (hasNews)
      screen.OpenWhatsNewPopup();
    else
      Managers::Localization->ShowMachineTranslatedSorryPopupIfNecessary();
  });
}

void StartScreenManager::OpenWhatsNewPopup() {
  const auto& settings = *Managers::Settings;
  if (settings.WhatsNewPopupVersion.empty() || !settings.WhatsNewPopup.HasKey()) return;
  Managers::GlobalUi->InstantiatePopup(settings.WhatsNewPopup);
  SettingsManager::SetHasSeenWhatsNewPopup(settings.WhatsNewPopupVersion, true);
}

// In.

void StartScreenManager::EnterGame() {
  if (std::exchange(_hasEntered, true)) return;
  enterGameButton->SetUsable(false);
  Managers::Player->InitializePlayer();
  Managers::GlobalUi->FadeToBlack();
  if (Managers::SaveManager->GetOngoingRunData())
    StartRoutine(Resume());
  else
    Managers::Scenario->HandleTapToStartAction();
}

// A run that can't go on isn't lost, and doesn't keep the player out.
Routine StartScreenManager::Resume() {
  co_await RealSeconds(DelayBeforeResuming);
  auto run = Managers::SaveManager->GetOngoingRunData();
  if (run && Managers::Run->ResumeRun(*run)) co_return;
  Managers::SaveManager->SetOngoingRunAside();
  Managers::Scenario->HandleTapToStartAction();
}

// The server may take longer than the player stays here.
void StartScreenManager::UseCloudSaves() {
  useCloudSavesButton->SetUsable(false);
  auto& cloud = *Managers::HalcyonServices;
  cloud.StartRoutine(cloud.LoginToPlayerAccountThenAuthenticate([button = useCloudSavesButton] {
    bool isSignedIn = Managers::HalcyonServices->IsAuthenticated();
    if (isSignedIn) Managers::SaveManager->StartRoutine(Managers::SaveManager->SyncProgressionData());
    if (!button) return;
    SetShown(button, !isSignedIn);
    button->SetUsable(!isSignedIn);
  }));
}

}  // namespace game
