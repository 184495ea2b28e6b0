#include "game/ui/widgets/lui_button.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/ui.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_item_controller.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/texts/localization_manager.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/player/player_inputs_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/inventory_item_config.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_resource_cost_displayer.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(LuiButton);
REGISTER_TYPE(LuiSelectableButtonsGroup);

namespace {
constexpr double LongPress = 0.3, Debounce = 0.1;
constexpr float PressedScale = 0.95f;

Dispatcher* ActiveDispatcher() { return Ui::Exists() ? Ui::Current().ActiveDispatcher() : nullptr; }

InventoryController* Inventory() {
  return Managers::Progression ? Managers::Progression->Inventory.Shared().get() : nullptr;
}

bool HasAdRemoval() {
  return Managers::Progression && Managers::Progression->GlobalUpgrades &&
         Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval;
}
bool HasPrice(InitializationType type) {
  return type == InitializationType::WithCurrency || type == InitializationType::WithAd ||
         type == InitializationType::WithCashShopItem;
}

// Who taps twice may find that the first tap has done it.
void TellRefusal(double lastClick) {
  constexpr double TimeToSee = 0.5;
  if (GameClock.realNow - lastClick > TimeToSee) Managers::SoundManager->PlayRefusedSound();
}
bool CanGetAd() { return Managers::Ads->CanGetAd(); }
}  // namespace

// Whether it can be pressed.

bool LuiButton::IsInteractable() const {
  if (!_usable || (_isSingleUse && _hasBeenClicked) || !HasEnoughCurrency()) return false;
  if (_initializationType == InitializationType::WithAd) return HasAdRemoval() || CanGetAd();
  if (_initializationType == InitializationType::WithCashShopItem)
    return Managers::CashShop->CanMakePurchases();
  return true;
}

bool LuiButton::HasEnoughCurrency() const {
  if (_initializationType != InitializationType::WithCurrency || _usableIfNotEnoughCurrency) return true;
  return Inventory() && Inventory()->HasEnoughCurrency(_currencyId, _currencyCost);
}

// A price that is only too high tells so by itself, and has to be read.
void LuiButton::UpdateInteractable() {
  bool isInteractable = IsInteractable();
  if (Button()) Button()->IsInteractable = isInteractable;
  SetShown(_unInteractableComponent, !isInteractable && (!_usable || HasEnoughCurrency()));
}

void LuiButton::OnItemAmountUpdated(const IInventoryItemController&, int) { UpdateInteractable(); }

void LuiButton::SetUsable(bool usable) {
  _usable = usable;
  UpdateInteractable();
}

void LuiButton::ResetHasBeenClicked() {
  _hasBeenClicked = false;
  UpdateInteractable();
}

// What stands on it.

void LuiButton::Reset() {
  if (std::exchange(_hasRegisteredCurrencyCallback, false) && Inventory())
    Inventory()->OnItemAmountUpdated -= {this, &LuiButton::OnItemAmountUpdated};
  SetShown(_text, false);
  SetShown(_subtext, false);
  SetShown(_costDisplayer, false);
  SetShown(_adIcon, false);
  SetShown(_adBlockedIcon, false);
  _usableIfNotEnoughCurrency = false;
  _currencyId.clear();
  _initializationType = InitializationType::None;
}

void LuiButton::ShowText(const Ref<Label>& label, const std::string& text) {
  if (!label) return;
  label->Owner().SetActive(true);
  label->Text = text;
}

void LuiButton::SetMeaning(const std::string& meaning) {
  if (std::exchange(_meaning, meaning) != meaning) ChangeMeaning();
}
void LuiButton::ChangeMeaning() {
  MustBeMeant = true;
  if (auto* dispatcher = ActiveDispatcher()) dispatcher->ChangeMeaning(Owner());
}
bool LuiButton::IsMeant() const {
  constexpr double Pause = 0.6, PauseToSeeNewPrice = 1.5;  // whoever hammers is quicker
  bool hasNewPrice = _paidWith && *_paidWith != _currencyId;
  auto* dispatcher = ActiveDispatcher();
  return !dispatcher || dispatcher->PauseBefore(Owner()) > (hasNewPrice ? PauseToSeeNewPrice : Pause);
}

void LuiButton::InitializeContentWithText(const std::string& text, bool usable) {
  Reset();
  _initializationType = InitializationType::WithText;
  SetMeaning(text);
  ShowText(_text, text);
  SetUsable(usable);
}

void LuiButton::InitializeContentWithTextAndSubtext(const std::string& text, const std::string& subtext,
                                                    bool usable) {
  InitializeContentWithText(text, usable);
  ShowText(_subtext, subtext);
}

void LuiButton::InitializeContentWithCurrency(const std::string& currencyId, int currencyCost, bool usable,
                                              bool usableIfNotEnoughCurrency) {
  InitializeContentWithTextAndCurrency("", currencyId, currencyCost, usable, usableIfNotEnoughCurrency);
}

void LuiButton::InitializeContentWithTextAndCurrency(const std::string& text, const std::string& currencyId,
                                                     int currencyCost, bool usable,
                                                     bool usableIfNotEnoughCurrency) {
  Reset();
  _initializationType = InitializationType::WithCurrency;
  SetMeaning(text + currencyId);
  _currencyId = currencyId;
  _currencyCost = currencyCost;
  _usableIfNotEnoughCurrency = usableIfNotEnoughCurrency;
  if (auto currency = FindItemConfig(currencyId); currency && _costDisplayer) {
    SetShown(_costDisplayer, true);
    constexpr float Size = 40, SizeBesideText = 28;
    _costDisplayer->SetTextSize(text.empty() ? Size : SizeBesideText);
    _costDisplayer->Initialize(currency, currencyCost);
  }
  if (!text.empty()) ShowText(_text, text);
  if (Inventory()) {
    Inventory()->OnItemAmountUpdated += {this, &LuiButton::OnItemAmountUpdated};
    _hasRegisteredCurrencyCallback = true;
  }
  SetUsable(usable);
}

void LuiButton::InitializeWatchAdsButton(const std::string& text, bool usable) {
  Reset();
  _initializationType = InitializationType::WithAd;
  SetMeaning(text);
  ShowText(_text, text);
  SetShown(_adIcon, !HasAdRemoval());
  SetShown(_adBlockedIcon, HasAdRemoval());
  SetUsable(usable);
  if (!HasAdRemoval() && !CanGetAd() && Owner().IsActive()) StartRoutine(WaitForAd());
}

Routine LuiButton::WaitForAd() {
  co_await RealSeconds(0.5);
  while (!CanGetAd()) co_await RealSeconds(1);
  UpdateInteractable();
}

void LuiButton::InitializeContentForCashShopItem(const CashShopItemController& item, bool usable,
                                                 const std::string& mainText) {
  const auto& cost = item.GetCostConfig();
  switch (cost.PurchaseMethod()) {
    case PurchaseMethod::WatchAd:
      return InitializeWatchAdsButton(TextOf(BasicCallToActions::Free), usable);
    case PurchaseMethod::InGameCurrency:
      if (mainText.empty())
        InitializeContentWithCurrency(cost.PurchaseCurrency()->Id(), cost.PurchaseCost(), usable, false);
      else
        InitializeContentWithTextAndCurrency(mainText, cost.PurchaseCurrency()->Id(), cost.PurchaseCost(),
                                             usable, false);
      return;
    case PurchaseMethod::RealCurrency:
      if (mainText.empty())
        InitializeContentWithText(item.GetPurchaseCostString(), usable);
      else
        InitializeContentWithTextAndSubtext(mainText, item.GetPurchaseCostString(), usable);
      _initializationType = InitializationType::WithCashShopItem;
      return UpdateInteractable();
    default:
      throw ArgumentOutOfRange("purchaseMethod", cost.PurchaseMethod());
  }
}

// Presses.

void LuiButton::ScaleTo(float scale, float seconds) {
  if (_onClickAnimationType != ButtonAnimationType::BouncyScale) return;
  _currentTween.Kill();
  _currentTween = engine::ScaleTo(Owner(), scale, seconds);
  _currentTween.OnRealTime();
}

void LuiButton::OnPointerDown(PointerEvent& event) {
  if (!Interactable() || _pointer || event.Button != MouseControl::Left) return;
  _pointer = event.Pointer;
  _isHeldLong = false;
  if (_buttonMode == ButtonMode::ClickAndHold) _hold = StartRoutine(WaitForLongPress());
  if (_buttonMode == ButtonMode::Down || _buttonMode == ButtonMode::DownAndUp) OnClickBehaviour();
  constexpr float Time = 0.1f;
  ScaleTo(PressedScale, Time);
}

Routine LuiButton::WaitForLongPress() {
  co_await RealSeconds(LongPress);
  _isHeldLong = true;
  Fire(_onHoldLongPress, OnHoldLongPress);
}

void LuiButton::OnPointerUp(PointerEvent& event) {
  if (_pointer == event.Pointer) return EndPress(!event.IsCanceled && Interactable());
  if (!event.IsCanceled && _buttonMode == ButtonMode::Click && !Interactable())
    TellRefusal(_lastButtonClickTime);
}

// Whoever heard that it is held hears the end of it, whatever happened to the button meanwhile.
void LuiButton::EndPress(bool isClick) {
  if (!_pointer) return;
  _pointer.reset();
  StopRoutine(_hold);
  constexpr float Time = 0.1f;
  ScaleTo(1, Time);
  if (_buttonMode == ButtonMode::DownAndUp) Fire(_onRelease, OnRelease);
  if (_buttonMode != ButtonMode::ClickAndHold) return;
  if (_isHeldLong)
    Fire(_onReleaseLongPress, OnReleaseLongPress);
  else if (isClick)
    OnClickBehaviour();
}

void LuiButton::OnBaseButtonClick() {
  if (Interactable() && _buttonMode == ButtonMode::Click) OnClickBehaviour();
}

void LuiButton::Fire(const Calls& authored, SafeAction<>& listeners) {
  RunAll(authored, Owner());
  Guarded(this, "a click", [&] { listeners.Invoke(); });
}

void LuiButton::OnClickBehaviour() {
  if (GameClock.realNow - _lastButtonClickTime < Debounce) return;
  _lastButtonClickTime = GameClock.realNow;
  if (HasPrice(_initializationType) && IsViewStillComing(Owner())) return;
  if (MustBeMeant && !IsMeant()) return;
  if (IsToggleable) {
    UpdateToggle(true);
    if (_buttonsGroup) _buttonsGroup->OnButtonSelected(*this);
  }
  _paidWith = _currencyId;
  Fire(_onClick, OnClick);
  auto& ui = Managers::GlobalUi;
  if (_triggerAnyButtonEvent && ui) ui->TriggerScriptEvent("AnyButton");
  OpenAndCloseViews();
  if (_triggerScriptEvent && ui) ui->TriggerScriptEvent(_buttonId);
  if (_isSingleUse) {
    _hasBeenClicked = true;
    UpdateInteractable();
  }
  Sound::PlayOnce(_soundOnClick);
  if (_onClickAnimationType == ButtonAnimationType::BouncyScale) {
    Owner().SetLocalScale({0.9f, 0.9f});
    _currentTween.Kill();
    _currentTween = engine::ScaleTo(Owner(), 1.05f, 0.15f).Append(engine::ScaleTo(Owner(), 1, 0.07f));
    _currentTween.OnRealTime();
  }
}

void LuiButton::OpenAndCloseViews() {
  if (_closesCurrentSubView) {
    auto* view = Owner().FindInParents<LuiView>();
    if (view && view->ViewType() == LuiViewType::SubView) view->Hide(false, true);
  }
  bool opensView = _viewToOpenReference || _viewToOpen != LuiViewType::None;
  if (!_closesCurrentView && !opensView) return;
  auto controller = _viewsController ? _viewsController : Managers::GlobalUi->CurrentSceneController();
  if (_closesCurrentView) controller->CloseCurrentViews(1);
  if (_viewToOpenReference)
    controller->ShowView(*_viewToOpenReference);
  else if (opensView)
    controller->ShowView(_viewToOpen);
}

// Its life.

void LuiButton::OnCreated() {
  _viewsController = Owner().FindInParents<LuiViewsController>();
  if (!_buttonsGroup) _buttonsGroup = Owner().FindInParents<LuiSelectableButtonsGroup>();
  if (Button()) Button()->Clicked += {this, &LuiButton::OnBaseButtonClick};
}

void LuiButton::OnEnabled() {
  ListId(true);
  if (_isSingleUse && _hasBeenClicked) ResetHasBeenClicked();
  RegisterShortcut(_controllerInputActive);
  SchemeFollower::OnEnabled();
}

void LuiButton::OnStarted() {
  auto* image = Find<Image>();
  if (_unInteractableComponent && image) _unInteractableComponent->Sprite = image->Sprite;
  if (!_usable) UpdateInteractable();
}

void LuiButton::OnDisabled() {
  EndPress(false);
  _currentTween.Kill();
  if (_onClickAnimationType == ButtonAnimationType::BouncyScale) Owner().SetLocalScale({1, 1});
  ListId(false);
  RegisterShortcut(false);
  SchemeFollower::OnDisabled();
}

void LuiButton::ListId(bool isListed) {
  if (_buttonId.empty()) return;
  if (isListed)
    Managers::GlobalUi->ButtonsById[_buttonId] = this;
  else if (Managers::GlobalUi->ButtonOf(_buttonId) == this)
    Managers::GlobalUi->ButtonsById.Remove(_buttonId);
}

void LuiButton::InitializeId(const std::string& id) {
  ListId(false);
  _buttonId = id;
  ListId(true);
}

// Shortcut and gamepad.

void LuiButton::RegisterShortcut(bool isRegistered) {
  if (!_controllerInput) return;
  if (isRegistered) {
    _screenOfShortcut = UiUtils::GetParentScreenName(Owner());
    Managers::PlayerInputs->RegisterControllerUiAction(_screenOfShortcut, _controllerInput,
                                                       {this, &LuiButton::HearShortcut});
  } else {
    Managers::PlayerInputs->UnregisterControllerUiAction(_screenOfShortcut, _controllerInput,
                                                         {this, &LuiButton::HearShortcut});
  }
}

void LuiButton::HearShortcut(const InputContext& context) {
  if (context.Phase != InputPhase::Performed) return;
  if (auto* dispatcher = ActiveDispatcher()) dispatcher->HearPress(&Owner(), &context.Action);
  Interactable() ? OnBaseButtonClick() : TellRefusal(_lastButtonClickTime);
}

void LuiButton::SetControllerInputActive(bool active) {
  if (std::exchange(_controllerInputActive, active) != active) RegisterShortcut(active);
  UpdateControlScheme(PlayerInputsManager::CurrentControlScheme());
}

void LuiButton::UpdateControlScheme(const std::string& currentControlScheme) {
  bool isUsingGamepad = currentControlScheme == control_scheme::Gamepad;
  if (_controllerGlyph) {
    SetShown(_controllerGlyph, _controllerInput && _controllerInputActive && isUsingGamepad);
    _controllerGlyph->Sprite = Managers::PlayerInputs->GetGlyphForAction(_controllerInput);
  }
  SetShown(_selectionGraphics, isUsingGamepad && Button() && Button()->IsSelected());
}

void LuiButton::OnSelect() {
  SetShown(_selectionGraphics, PlayerInputsManager::IsUsingGamepad());
  if (TriggerClickCallbackOnSelect && ShowsFocus() && _buttonMode == ButtonMode::Click) OnClickBehaviour();
}
void LuiButton::OnDeselect() { SetShown(_selectionGraphics, false); }

void LuiButton::UpdateToggle(bool toggled) { SetShown(_toggledGraphics, toggled); }

void LuiSelectableButtonsGroup::OnButtonSelected(LuiButton& button) {
  if (_currentlySelectedButton && _currentlySelectedButton.Get() != &button)
    _currentlySelectedButton->UpdateToggle(false);
  _currentlySelectedButton = &button;
}

}  // namespace game
