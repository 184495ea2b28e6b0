#include "game/app/start/game_intro_manager.h"

#include "engine/clock.h"
#include "engine/crash_log.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/env.h"
#include "game/app/links/deep_link_manager.h"
#include "game/app/platform/platform_utilities.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GameIntroManager);

namespace {
constexpr double PatienceWithServices = 10;

void Tell(const char* step) {
  CrashLog::Note(step);
  Log::Info(step);
}
}  // namespace

void GameIntroManager::OnStarted() { StartRoutine(PlayIntro()); }

// The work goes on also when nobody waits for it any more, and this scene is gone.
Routine GameIntroManager::WaitForService(Routine work) {
  RoutineHandle running;
  Guarded(this, "a service", [&] { running = Managers::SceneLoad->StartRoutine(std::move(work)); });
  double left = _servicesUntil - GameClock.realNow;
  if (left > 0) co_await UntilOrRealSeconds([running] { return running.expired(); }, left);
}

Routine GameIntroManager::PlayIntro() {
  _servicesUntil = GameClock.realNow + PatienceWithServices;
  DeepLinkManager::Instance().HandleDeepLink();
  if (EnvUtils::GetCurrentBuildType() == BuildType::Dev.InternalName) IntroSequenceIsOver();
  co_await WaitForService(Managers::Analytics->InitializeAnalyticsAsync());
  Managers::Localization->UpdateLocalization();
  co_await NextFrame();

  auto sounds = StartRoutine(LoadSounds()), save = StartRoutine(LoadSave());
  co_await Until([this, sounds, save] { return sounds.expired() && save.expired() && _isAnimationOver; });
  Managers::SceneLoad->LoadSceneAsync("StartScreen", true);
}

// Whoever can't hear one can play all the same.
Routine GameIntroManager::LoadSounds() {
  for (const auto& bank : Banks) {
    Guarded(this, "loading sounds", [&] { Managers::SoundManager->LoadBank(bank, true); });
    co_await NextFrame();
  }
}

Routine GameIntroManager::LoadSave() {
  auto& cloud = *Managers::HalcyonServices;
  Tell("Starting to initialize Halcyon Services");
  co_await WaitForService(cloud.InitializeHalcyonServices());
  co_await WaitForService(cloud.RefreshAuthenticationIfNeeded());
  if (!EnvUtils::IsInEditor()) {
    Tell("Platform authentication");
    co_await WaitForService(Managers::PlatformUtilities->Authenticate());
  }
  Tell("Starting to load save file");
  auto& saves = *Managers::SaveManager;
  auto loading = saves.StartRoutine(saves.LoadSavedData());  // it may ask the player
  co_await Until([loading] { return loading.expired(); });
}

}  // namespace game
