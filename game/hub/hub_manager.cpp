#include "game/hub/hub_manager.h"

#include "engine/random.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/hub/cutscenes/cutscene_config.h"
#include "game/hub/cutscenes/cutscenes_manager.h"
#include "game/hub/scenario_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HubManager);

namespace {
constexpr float ShareOfDays = 0.85f;
}

void HubManager::OnCreated() { Managers::Hub = this; }

void HubManager::InitializeHub() {
  Managers::Player->InitializeForHub();
  bool isNight = IsNight();
  _dayLight->SetActive(!isNight);
  _nightLight->SetActive(isNight);
  Managers::SoundManager->OnGameLobbyEnter(isNight);
  Managers::Cameras->SetCameraConfiningBox(_cameraConfiner);
  Managers::Cameras->ResetCameraPosition();
  if (BeginForcedRun()) return;
  Greet();
}

bool HubManager::IsNight() const {
  return _nightDayUnlocker->IsUnlocked() && Random::Range(0.f, 1.f) > ShareOfDays;
}

bool HubManager::BeginForcedRun() {
  const auto* step = Managers::Scenario->GetCurrentTapToStartAction();
  return step && step->StartsRun &&
         Managers::Run->StartRun(step->RunComponentsConfig, {.SkipEnterPortalCutscene = true});
}

void HubManager::Greet() {
  Managers::Run->IsLeavingRun = false;
  FadeIn();
}

void HubManager::FadeIn() {
  Managers::GlobalUi->ToggleBlackOverlay(true, true);
  Managers::GlobalUi->ToggleBlackOverlay(false, false);
}

void HubManager::PlayEnterPortalCutscene(std::function<void()> onPortalEntered) {
  Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
  if (_enterPortalCutscene && Managers::Cutscenes)
    Managers::Cutscenes->PlayCutscene(_enterPortalCutscene, std::move(onPortalEntered));
  else
    onPortalEntered();
}

}  // namespace game
