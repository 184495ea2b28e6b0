#pragma once

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class PopupOfferCategoryController;

// Opens an offer again for as long as it runs, and tells how long that is.
class PopupOfferHudButtonUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _timer)
  OPERATIONS(engine::Component, OnClick)

  void Initialize(const Ref<PopupOfferCategoryController>& category);
  void OnClick();

  void OnEnabled() override;

 private:
  Ref<engine::Image> _icon;
  Ref<engine::Label> _timer;
  Ref<PopupOfferCategoryController> _category;
  engine::RoutineHandle _countdown;

  Routine UpdateTimer();
};

// What the hub's HUD knows of the offers.
class HubHudUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _popupOfferButton)
  static HubHudUiHandler* InCurrentScene();  // null where there is none

  void DisplayPopupOfferButton(const Ref<PopupOfferCategoryController>& category);
  void HidePopupOfferButton();

  void OnEnabled() override;
  void OnStarted() override;

 private:
  Ref<PopupOfferHudButtonUiHandler> _popupOfferButton;
  Ref<PopupOfferCategoryController> _categoryToDisplay;  // once the HUD is seen again

  void ActivatePopupOfferButton();
  void HideOfferOnceBought();
};

}  // namespace game
