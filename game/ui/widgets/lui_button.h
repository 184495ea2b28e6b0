#pragma once

#include <string>
#include <vector>

#include "engine/animation/tween.h"
#include "engine/input/input_action.h"
#include "engine/sound/sound.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_call.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/scheme_followers.h"
#include "game/ui/framework/lui_view.h"

namespace game {

class CashShopItemController;
class IInventoryItemController;
class LuiResourceCostDisplayer;
class LuiSelectableButtonsGroup;

enum class ButtonMode {
  ClickAndHold = 0,  // a short press is a click, a longer one is told when it is held and when it ends
  Click = 1,
  Down = 2,       // acts as soon as the finger is down
  None = 3,       // a finger does nothing
  DownAndUp = 4,  // the same, and tells when the finger leaves
};
enum class ButtonAnimationType { BouncyScale = 0, None = 1 };
enum class InitializationType {  // what stands on a button
  InspectorConfiguration = 0,    // as authored
  WithText = 1,
  WithCurrency = 2,
  WithAd = 3,
  WithCashShopItem = 4,
  None = 5
};

// The button of every screen, beside the engine's own. It opens and closes views, tells scripts, has a
// shortcut and its glyph, and knows by what stands on it whether it can be pressed: a price, an
// advertisement, or just a text.
class LuiButton : public SchemeFollower, public engine::PressListener, public engine::SelectListener {
 public:
  AUTHORED(SchemeFollower, _buttonId, _isSingleUse, _buttonMode, _onClick, _controllerInput,
           TriggerClickCallbackOnSelect, _onHoldLongPress, _onReleaseLongPress, _onRelease,
           _onClickAnimationType, _controllerGlyph, _triggerScriptEvent, _closesCurrentView,
           _closesCurrentSubView, _viewToOpen, _viewToOpenReference, _triggerAnyButtonEvent,
           _selectionGraphics, _toggledGraphics, _buttonsGroup, _unInteractableComponent, _adIcon,
           _adBlockedIcon, _costDisplayer, _text, _subtext, _soundOnClick, _usable, _controllerInputActive)

  // Behind what content has it do.
  engine::SafeAction<> OnClick, OnHoldLongPress, OnReleaseLongPress, OnRelease;
  bool TriggerClickCallbackOnSelect = false;  // with keys and gamepads, moving there is enough
  bool IsToggleable = false;                  // a click toggles it on
  bool MustBeMeant = false;                   // since ChangeMeaning, unless it takes nothing away

  engine::Button* Button() const { return Find<engine::Button>(); }  // null when it has none
  bool Interactable() const { return Button() ? Button()->IsInteractable : IsInteractable(); }
  bool IsInteractable() const;
  bool HasEnoughCurrency() const;
  void UpdateInteractable();
  void SetUsable(bool usable);

  // What stands on it.
  void InitializeContentWithText(const std::string& text, bool usable);
  void InitializeContentWithTextAndSubtext(const std::string& text, const std::string& subtext, bool usable);
  void InitializeContentWithCurrency(const std::string& currencyId, int currencyCost, bool usable,
                                     bool usableIfNotEnoughCurrency);
  void InitializeContentWithTextAndCurrency(const std::string& text, const std::string& currencyId,
                                            int currencyCost, bool usable, bool usableIfNotEnoughCurrency);
  void InitializeWatchAdsButton(const std::string& text, bool usable);
  void InitializeContentForCashShopItem(const CashShopItemController& cashShopItem, bool usable,
                                        const std::string& mainText = "");
  void Reset();
  // It does something else from now on, also where it says the same. Whoever is still pressing it means what
  // it did before, and isn't heard until he pauses.
  void ChangeMeaning();

  void InitializeId(const std::string& id);  // by which hints find it, and scripts hear of it
  void SetControllerInputActive(bool active);
  void ResetHasBeenClicked();
  void UpdateToggle(bool toggled);
  void OnBaseButtonClick();

  void OnPointerDown(engine::PointerEvent& event) override;
  void OnPointerUp(engine::PointerEvent& event) override;
  void OnSelect() override;
  void OnDeselect() override;

  void OnCreated() override;
  void OnEnabled() override;
  void OnStarted() override;
  void OnDisabled() override;

 private:
  using Calls = std::vector<engine::UiCall>;

  std::string _buttonId;
  bool _isSingleUse = false;
  ButtonMode _buttonMode = ButtonMode::Click;
  Calls _onClick, _onHoldLongPress, _onReleaseLongPress, _onRelease;
  Ref<engine::InputAction> _controllerInput;
  ButtonAnimationType _onClickAnimationType = ButtonAnimationType::BouncyScale;
  Ref<engine::Image> _controllerGlyph;
  bool _triggerScriptEvent = false;  // named like the button
  bool _closesCurrentView = false;
  bool _closesCurrentSubView = false;
  LuiViewType _viewToOpen = LuiViewType::None;
  Ref<LuiView> _viewToOpenReference;  // in place of the type
  bool _triggerAnyButtonEvent = true;
  Ref<engine::SceneObject> _selectionGraphics, _toggledGraphics;
  Ref<LuiSelectableButtonsGroup> _buttonsGroup;  // else the one that it stands in
  Ref<engine::Image> _unInteractableComponent;   // darkens it
  Ref<engine::SceneObject> _adIcon, _adBlockedIcon;
  Ref<LuiResourceCostDisplayer> _costDisplayer;
  Ref<engine::Label> _text, _subtext;
  Ref<engine::SoundEvent> _soundOnClick;
  bool _usable = true;  // as far as its screen is concerned
  bool _controllerInputActive = true;

  InitializationType _initializationType = InitializationType::InspectorConfiguration;
  std::string _meaning;  // that one reads on it
  std::string _currencyId;
  std::optional<std::string> _paidWith;  // when it was last pressed
  int _currencyCost = 0;
  bool _usableIfNotEnoughCurrency = false;
  bool _hasRegisteredCurrencyCallback = false;
  bool _hasBeenClicked = false;
  double _lastButtonClickTime = -999;
  std::optional<int> _pointer;  // that presses it
  bool _isHeldLong = false;
  engine::RoutineHandle _hold;
  engine::Tween _currentTween;
  Ref<LuiViewsController> _viewsController;
  std::string _screenOfShortcut;

  void OnClickBehaviour();
  void Fire(const Calls& authored, engine::SafeAction<>& listeners);
  void OpenAndCloseViews();
  void EndPress(bool isClick);
  Routine WaitForLongPress();
  Routine WaitForAd();
  void ScaleTo(float scale, float seconds);

  void SetMeaning(const std::string& meaning);
  bool IsMeant() const;
  void ShowText(const Ref<engine::Label>& label, const std::string& text);
  void OnItemAmountUpdated(const IInventoryItemController& item, int oldAmount);
  void RegisterShortcut(bool isRegistered);
  void HearShortcut(const engine::InputContext& context);
  void UpdateControlScheme(const std::string& currentControlScheme) override;
  void ListId(bool isListed);
};

// Of its buttons, one is toggled on.
class LuiSelectableButtonsGroup : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnButtonSelected(LuiButton& button);

 private:
  Ref<LuiButton> _currentlySelectedButton;
};

}  // namespace game
