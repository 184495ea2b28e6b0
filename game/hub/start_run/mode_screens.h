#pragma once

#include <memory>
#include <vector>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/layout_rect.h"
#include "game/core/engine_types.h"
#include "game/hub/start_run/ticketed_start.h"

// Where runs begin that are there for a time only.

namespace game {

class AchievementsController;
class AchievementsMenuUiHandler;
class BiWeeklyEventsController;
class CashShopBasicTabUiHandler;
class CashShopItemConfig;
class CashShopPacksTab;
class EventModeController;
class RunModifierListUiHandler;

// The pages beside the run: missions, goods and packs, for as long as it lasts.
class ModePagesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _achievementsMenu, _shopTab, _packsTab, _remainingTime)

 protected:
  using ShopItems = std::vector<Ref<CashShopItemConfig>>;
  void Show(const std::shared_ptr<AchievementsController>& missions, const ShopItems& goods,
            const ShopItems& packs, engine::Duration remainingTime);

 private:
  Ref<AchievementsMenuUiHandler> _achievementsMenu;
  Ref<CashShopBasicTabUiHandler> _shopTab;
  Ref<CashShopPacksTab> _packsTab;
  Ref<engine::Label> _remainingTime;
};

class EventModeUiHandler : public ModePagesUiHandler {
 public:
  AUTHORED(ModePagesUiHandler)
  void OnEnabled() override;
};

class BiWeeklyEventModeUiHandler : public ModePagesUiHandler {
 public:
  AUTHORED(ModePagesUiHandler)
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<AchievementsController> _shownMissions;

  void ShowNext(BiWeeklyEventsController& events);  // another one may begin while one looks
};

// The run of an event, and the way along which it pays.
class EventMainTabUiHandler : public StabilizedStartUiHandler {
 public:
  AUTHORED(StabilizedStartUiHandler, _steps, _step, _progressBar)
  OPERATIONS(StabilizedStartUiHandler, DevCheat_Progress)

  void OnStartRun() override;
  void OnClaimRewards();
  void DevCheat_Progress();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  TicketedMode& Mode() const override;
  const char* ExtraTicketPlacement() const override;

 private:
  Ref<engine::SceneObject> _steps;
  engine::AssetRef<engine::SceneObject> _step;
  Ref<engine::LayoutRect> _progressBar;  // as wide as the part of its parent that is done

  void OnEventModeUpdated(EventModeController&) { RefreshRewardsDisplay(); }
  void RefreshRewardsDisplay();
};

// The run of the day. Its school is given.
class DailyModeUiHandler : public TicketedStartUiHandler {
 public:
  AUTHORED(TicketedStartUiHandler, _schoolIcon, _areaName, _biomeMapScroll, _remainingTime)
  OPERATIONS(TicketedStartUiHandler, DevCheat_OnStartFreeRandomRun)

  void OnStartRun() override;
  void DevCheat_OnStartFreeRandomRun();

  void OnEnabled() override;

 protected:
  TicketedMode& Mode() const override;
  const char* ExtraTicketPlacement() const override;

 private:
  Ref<engine::Image> _schoolIcon;
  Ref<engine::Label> _areaName;
  Ref<engine::Image> _biomeMapScroll;
  Ref<engine::Label> _remainingTime;
};

// The expedition whose turn it is. One may go without a ticket, too.
class BiWeeklyEventMainTabUiHandler : public StabilizedStartUiHandler {
 public:
  AUTHORED(StabilizedStartUiHandler, _name, _description, _modifiersDescription, _biomeIcon, _runModifiers,
           _freeRunWarningText)
  OPERATIONS(StabilizedStartUiHandler, OnStartRun_Dev)

  void OnStartRun() override;
  void OnStartRun_Dev(int eventIndex);  // any of them, whoever's turn it is

  void OnCreated() override;
  void OnEnabled() override;

 protected:
  TicketedMode& Mode() const override;
  const char* ExtraTicketPlacement() const override;
  void ShowPrice() override;

 private:
  Ref<engine::Label> _name, _description, _modifiersDescription;
  Ref<engine::Image> _biomeIcon;
  Ref<RunModifierListUiHandler> _runModifiers;
  engine::LocalizedText _freeRunWarningText;

  void StartRun(bool isFreeRun);
};

// What is there during an event, and what gives way to it.
class SetActiveIfEvent : public engine::Component {
 public:
  AUTHORED(engine::Component, _activateIfEventIsActive, _deactivateIfEventIsActive)
  void OnCreated() override;

 private:
  std::vector<Ref<engine::SceneObject>> _activateIfEventIsActive, _deactivateIfEventIsActive;
};

}  // namespace game
