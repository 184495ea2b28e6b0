#include "game/hub/hub_manager.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/push_notifications_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/core/time/time_utils.h"
#include "game/core/time/timed_events_manager.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/live/daily_rewards_controller.h"
#include "game/live/modes/event_mode_config.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/scenario_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HubManager);

namespace {
constexpr float ShareOfDays = 0.85f, TimeToPopups = 0.5f;
constexpr auto WindTag = "EntityWithWind", WindStrength = "WindStrength";
}  // namespace

void HubManager::OnCreated() { Managers::Hub = this; }

// The hero goes on to the next scene, also from where others stood in his place.
void HubManager::OnDestroyed() {
  if (_isSelectingCharacter && CurrentPlayerFighter()) CurrentPlayerFighter()->ToggleFighterGraphics(true);
}

void HubManager::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_enterPortalCutscene || !_exitPortalCutscene) tell("the portal needs a scene for each direction");
  if (!_dayLight || !_nightLight) tell("there must be a light for the day and one for the night");
}

// Arriving.

void HubManager::InitializeHub() {
  _inputs.Set(UiInputsState::Base, {.Move = true, .Interact = true});
  Managers::Player->InitializeForHub();
  auto greeting = Managers::Scenario->GetCurrentCutsceneToPlayInHub();
  bool isNight = _nightDayUnlocker->IsUnlocked() && !greeting && Random::Range(0.f, 1.f) > ShareOfDays;
  LightHall(isNight);
  Managers::SoundManager->OnGameLobbyEnter(isNight);
  Managers::Cameras->SetCameraConfiningBox(_cameraConfiner);
  Managers::Cameras->ResetCameraPosition();
  if (BeginForcedRun()) return;

  Greet(greeting);
  InitializeGuildCharacters();
  Guarded(this, "decorating the hall", [this] { ApplyCurrentEvent(); });
  StartRoutine(HandleEntitiesWithWind());
  StartRoutine(HandleGuildInteractions());
}

void HubManager::LightHall(bool isNight) {
  _dayLight->SetActive(!isNight);
  _nightLight->SetActive(isNight);
}

// Where it can't begin, the player stays here.
bool HubManager::BeginForcedRun() {
  const auto* step = Managers::Scenario->GetCurrentTapToStartAction();
  return step && step->StartsRun &&
         Managers::Run->StartRun(step->RunComponentsConfig, {.SkipEnterPortalCutscene = true});
}

void HubManager::Greet(const Ref<InventoryItemCutsceneUnlockerConfig>& greeting) {
  bool comesFromRun = std::exchange(Managers::Run->IsLeavingRun, false);
  auto settleIn = [hub = Ref<HubManager>(this), comesFromRun] {
    hub->HandleHubEntrancePopups();
    if (comesFromRun)
      hub->StartRoutine(Managers::SaveManager->SyncProgressionData());  // which saves first
    else
      Managers::SaveManager->SaveCurrentProgressionInLocal();
  };
  if (greeting) {
    Managers::Cutscenes->PlayCutscene(greeting, settleIn);
  } else if (comesFromRun) {
    Managers::Cutscenes->PlayCutscene(_exitPortalCutscene, settleIn);
  } else {
    Managers::GlobalUi->ToggleBlackOverlay(true, true);
    Managers::GlobalUi->FadeFromBlack();
    StartRoutine(CoroutineUtils::DoAfterDelay([this] { HandleHubEntrancePopups(); }, TimeToPopups));
  }
}

void HubManager::HandleHubEntrancePopups() {
  AskForPermissionOrReview();
  BringWhatTheDayBrings();
  Managers::CashShop->PushPopupOfferIfAvailable();
}

// Also for whoever is here when the next day begins, or only comes back from another app.
void HubManager::BringWhatTheDayBrings() {
  Managers::CashShop->GrantActiveRecurringItemRewards();
  Managers::Progression->DailyRewards->DisplayPopupIfRewardAvailable();
  Managers::TimedEvents->RegisterTimedEvent(TimeUtils::NextDailyReset(GameClock.LocalNow()),
                                            {this, &HubManager::BringWhatTheDayBrings});
}

// Never both in one visit.
void HubManager::AskForPermissionOrReview() {
  auto& settings = *Managers::Settings;
  auto& analytics = *Managers::Analytics;
  if (_requestNotificationPermissionUmc->IsUnlocked() && !settings.HasRequestedNotificationsPermission()) {
    analytics.InitializeMessaging();
    Managers::PushNotifications->RequestNotificationPermission();
    settings.SetRequestedNotificationsPermission();
  } else if (Managers::Progression->Inventory->HasTracker(_reviewUnlockedTracker->Id())) {
    analytics.RequestReviewFlow(false);
  }
}

void HubManager::ApplyCurrentEvent() {
  const auto& event = Managers::Progression->EventMode;
  if (!event || !event->IsActive()) return;
  const auto& config = *event->Config;
  auto& views = *Managers::GlobalUi->CurrentSceneController();
  auto* menus = views.GetView(LuiViewType::StartRunSelectGameMode).Owner().Parent();
  auto& menu = World::Current().Instantiate(*config.EventMenu.Load(), menus);
  views.RegisterView(menu.Get<LuiView>(), LuiViewType::StartRunEventMode);

  auto decoration =
      std::ranges::find(_eventModeHubConfigs, config.TechnicalName, &EventModeHubConfig::EventName);
  if (decoration == _eventModeHubConfigs.end())
    Log::Warning("the hall has no decorations for this event", config.TechnicalName);
  else
    decoration->Decorate();
}

// The house breathes: a gust now and then, and stillness in between.
Routine HubManager::HandleEntitiesWithWind() {
  std::vector<Ref<Animator>> moved;
  for (const auto& object : World::Current().Objects())
    for (auto* animator : object->FindAll<Animator>())
      if (animator->Owner().Tag == WindTag) moved.push_back(animator);
  auto blow = [&moved](float strength) {
    for (const auto& animator : moved)
      if (animator) animator->SetFloat(WindStrength, strength);
  };
  while (true) {
    bool isGust = Random::Range(0, 3) == 0;
    if (isGust) {
      blow(Random::Range(0.5f, 1.f));
      co_await Seconds(Random::Range(1.f, 3.f));
    }
    blow(0);
    co_await Seconds(isGust ? Random::Range(1.f, 3.f) : Random::Range(3.f, 5.f));
  }
}

// Leaving.

void HubManager::PlayEnterPortalCutscene(std::function<void()> onPortalEntered) {
  Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
  Managers::Cutscenes->PlayCutscene(_enterPortalCutscene, std::move(onPortalEntered));
}

void RunManager::EnterPortal(bool skipMap) {
  Managers::Hub->PlayEnterPortalCutscene([skipMap] { Managers::Run->LoadRunScene(skipMap); });
}

}  // namespace game
