#include "game/hub/start_run/mode_screens.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_packs_tab.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/texts/localization_manager.h"
#include "game/core/time/time_utils.h"
#include "game/hub/menus/handbook.h"
#include "game/hub/start_run/school_stabilization_ui_handler.h"
#include "game/live/missions/mission_widgets.h"
#include "game/live/modes/bi_weekly_events_controller.h"
#include "game/live/modes/daily_mode_controller.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_biome_config.h"
#include "game/run_screens/run_modifier_list_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_resource_cost_displayer.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(EventModeUiHandler);
REGISTER_TYPE(BiWeeklyEventModeUiHandler);
REGISTER_TYPE(EventMainTabUiHandler);
REGISTER_TYPE(DailyModeUiHandler);
REGISTER_TYPE(BiWeeklyEventMainTabUiHandler);
REGISTER_TYPE(SetActiveIfEvent);

namespace {
EventModeController& Event() { return *Managers::Progression->EventMode; }
DailyModeController& Daily() { return *Managers::Progression->DailyMode; }
BiWeeklyEventsController& BiWeekly() { return *Managers::Progression->BiWeeklyEvent; }
}  // namespace

// The pages.

void ModePagesUiHandler::Show(const std::shared_ptr<AchievementsController>& missions, const ShopItems& goods,
                              const ShopItems& packs, Duration remainingTime) {
  _achievementsMenu->Initialize(missions.get());
  _shopTab->InitializeItemsToDisplay(goods);
  _packsTab->InitializePacks(packs);
  _remainingTime->Text = TimeUtils::ToStringWithShortIndicators(std::max(remainingTime, Duration()));
}

void EventModeUiHandler::OnEnabled() {
  const auto& config = *Event().Config;
  Show(Event().EventAchievements, config.EventShopItems, config.EventPacks,
       Event().EndingDate() - GameClock.LocalNow());
}

void BiWeeklyEventModeUiHandler::OnEnabled() {
  BiWeekly().InitializeForNewPeriodIfNecessary();
  _shownMissions = {};
  ShowNext(BiWeekly());
  BiWeekly().OnBiWeeklyEventUpdated += {this, &BiWeeklyEventModeUiHandler::ShowNext};
}

void BiWeeklyEventModeUiHandler::OnDisabled() {
  if (Managers::Progression)
    BiWeekly().OnBiWeeklyEventUpdated -= {this, &BiWeeklyEventModeUiHandler::ShowNext};
}

void BiWeeklyEventModeUiHandler::ShowNext(BiWeeklyEventsController& events) {
  if (_shownMissions == events.Missions.get()) return;
  _shownMissions = events.Missions.get();
  Show(events.Missions, events.Config->EventShopItems, events.Config->EventPacks,
       events.GetRemainingTimeForCurrentEvent());
}

// The event.

TicketedMode& EventMainTabUiHandler::Mode() const { return Event(); }
const char* EventMainTabUiHandler::ExtraTicketPlacement() const {
  return AdsManager::GetExtraEventModeTicket;
}

void EventMainTabUiHandler::OnCreated() {
  StabilizedStartUiHandler::OnCreated();
  OfferLevels(Event().Config->MinCorruptionLevel);
}

void EventMainTabUiHandler::OnEnabled() {
  RefreshRewardsDisplay();
  Event().OnEventModeUpdated += {this, &EventMainTabUiHandler::OnEventModeUpdated};
  StabilizedStartUiHandler::OnEnabled();
}

void EventMainTabUiHandler::OnDisabled() {
  StabilizedStartUiHandler::OnDisabled();
  if (Managers::Progression) Event().OnEventModeUpdated -= {this, &EventMainTabUiHandler::OnEventModeUpdated};
}

namespace {
// Each step has the same share of the way, however much it asks for.
float PartOfWay(const Missions& steps, int progress) {
  float done = 0;
  int start = 0;
  for (const auto& step : steps) {
    int end = step->Config->ValueRequired();
    if (progress < end) {
      done += std::clamp(static_cast<float>(progress - start) / static_cast<float>(end - start), 0.f, 1.f);
      break;
    }
    start = end;
    ++done;
  }
  return done / static_cast<float>(steps.size());
}
}  // namespace

void EventMainTabUiHandler::RefreshRewardsDisplay() {
  const auto& missions = Event().EventProgressionMissions;
  auto steps = UiUtils::EnsureChildrenElementsAmount<MissionRewardStepUiHandler>(
      *_steps, _step, static_cast<int>(missions.size()));
  for (size_t i = 0; i < steps.size(); ++i)
    steps[i]->Initialize(missions[i], [tab = Ref(this)] { tab->OnClaimRewards(); });
  MissionRewardStepUiHandler::PlaceAlongBar(steps);
  _progressBar->Anchor.Max.x = PartOfWay(missions, Event().FinalProgressionMission()->CurrentProgress());
}

void EventMainTabUiHandler::OnClaimRewards() { Event().ClaimEventProgressionRewards(); }

void EventMainTabUiHandler::OnStartRun() {
  Event().StartEventModeRun(_levelSelector->CurrentLevel(), _schoolStabilization->StabilizedSchool,
                            _schoolStabilization->StabilizerCurrency());
}

void EventMainTabUiHandler::DevCheat_Progress() {
  Managers::Progression->Inventory->UpdateItemAmount(Event().Config->EventCurrency->Id(), 1500, false);
  RefreshRewardsDisplay();
}

// The day.

TicketedMode& DailyModeUiHandler::Mode() const { return Daily(); }
const char* DailyModeUiHandler::ExtraTicketPlacement() const { return AdsManager::GetExtraDailyModeTicket; }

void DailyModeUiHandler::OnEnabled() {
  OfferLevels(0);
  auto biome = Daily().GetCurrentBiome();
  _schoolIcon->Sprite = Constants::UiSphereSchoolIcon(Daily().GetCurrentSchool());
  _areaName->Text = biome->BiomeName();
  _biomeMapScroll->Sprite = biome->BiomeMapScroll();
  _remainingTime->Text =
      TimeUtils::ToStringWithShortIndicators(TimeUtils::TimeToNextDailyReset(GameClock.LocalNow()));
  TicketedStartUiHandler::OnEnabled();
}

void DailyModeUiHandler::OnStartRun() { Daily().StartDailyRun(_levelSelector->CurrentLevel()); }

void DailyModeUiHandler::DevCheat_OnStartFreeRandomRun() {
  Daily().DevCheat_StartFreeRandomRun(_levelSelector->CurrentLevel());
}

// The expedition.

TicketedMode& BiWeeklyEventMainTabUiHandler::Mode() const { return BiWeekly(); }
const char* BiWeeklyEventMainTabUiHandler::ExtraTicketPlacement() const {
  return AdsManager::GetExtraBiWeeklyEventModeTicket;
}

void BiWeeklyEventMainTabUiHandler::OnCreated() {
  StabilizedStartUiHandler::OnCreated();
  OfferLevels(BiWeekly().Config->MinimumAscensionLevel);
}

void BiWeeklyEventMainTabUiHandler::OnEnabled() {
  const auto& run = *BiWeekly().GetCurrentEventConfig().RunComponents.Specifics();
  _name->Text = run.Name();
  _description->Text = run.Description();
  _modifiersDescription->Text = run.ModifiersDescription();
  _biomeIcon->Sprite = BiWeekly().GetCurrentEventBiome()->Biomes().front()->BiomeIcon();
  _runModifiers->Initialize(BiWeekly().GetCurrentEventModifiers(), 0);
  StabilizedStartUiHandler::OnEnabled();
}

void BiWeeklyEventMainTabUiHandler::ShowPrice() {
  if (BiWeekly().HasEntryTicket()) return StabilizedStartUiHandler::ShowPrice();
  _startButton->InitializeContentWithText(TextOf(BasicCallToActions::Start), true);
}

void BiWeeklyEventMainTabUiHandler::OnStartRun() {
  if (BiWeekly().HasEntryTicket()) return StartRun(false);
  Managers::GlobalUi->OpenYesNoPopup(_freeRunWarningText.Text(),
                                     [tab = Ref(this)] {
                                       if (tab) tab->StartRun(true);
                                     },
                                     {});
}

void BiWeeklyEventMainTabUiHandler::StartRun(bool isFreeRun) {
  BiWeekly().StartRun(_levelSelector->CurrentLevel(), _schoolStabilization->StabilizedSchool,
                      _schoolStabilization->StabilizerCurrency(), isFreeRun);
}

void BiWeeklyEventMainTabUiHandler::OnStartRun_Dev(int eventIndex) {
  BiWeekly().StartRun_Dev(BiWeekly().Config->Events.at(eventIndex), _levelSelector->CurrentLevel(),
                          _schoolStabilization->StabilizedSchool);
}

// Whatever an event changes.

void SetActiveIfEvent::OnCreated() {
  for (auto& object : _activateIfEventIsActive) object->SetActive(Event().IsActive());
  for (auto& object : _deactivateIfEventIsActive) object->SetActive(!Event().IsActive());
}

}  // namespace game
