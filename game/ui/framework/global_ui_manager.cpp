#include "game/ui/framework/global_ui_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "engine/ui/controls.h"
#include "engine/ui/keeps_selection.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/cash_shop_screens.h"
#include "game/core/managers.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_capsule_config.h"
#include "game/run/run_manager.h"
#include "game/run_screens/describable_item_tooltip_ui_handler.h"
#include "game/run_screens/school_selection_ui_handler.h"
#include "game/run_screens/sequence_modification_ui_handler.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/dialogs/dialog_player.h"
#include "game/story/dialogs/dialogs.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/framework/lui_tooltip.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/framework/popup_queue.h"
#include "game/ui/popups/character_details_ui_handler.h"
#include "game/ui/popups/item_popups.h"
#include "game/ui/popups/notification_ui_handler.h"
#include "game/ui/popups/simple_popups.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(GlobalUiManager, DialogPlayer, PopupQueue);

void GlobalUiManager::OnCreated() {
  Managers::GlobalUi = this;
  World::Current().SceneUnloaded += {this, &GlobalUiManager::LeaveScene};
  World::Current().SceneLoaded += {this, &GlobalUiManager::ForgetSceneController};
  for (auto* system : {&_baseEventSystem, &_tutorialEventSystem})
    (*system)->SelectionMissed += {this, &GlobalUiManager::RestoreFocus};
}

// Only developers see it.
void GlobalUiManager::OnUpdate() {
  if (!_debugText || !_debugText->Owner().IsActive()) return;
  auto& system = EventSystemOf(CurrentUiInputsState);
  _debugText->Text = fmt::format("EventSystem: {}\nSelected: {}", system.Name(),
                                 system.Selected() ? system.Selected()->Name : "None");
}

// Views.

void GlobalUiManager::RegisterLuiController(LuiViewsController& controller, bool isGlobalController) {
  (isGlobalController ? _globalController : _currentSceneController) = &controller;
}

// The controller of the new scene comes when it starts, which is after this.
void GlobalUiManager::ForgetSceneController(const std::string&) { _currentSceneController = nullptr; }

void GlobalUiManager::ShowSceneView(LuiViewType viewType, Action onViewClosed) {
  _currentSceneController->ShowView(viewType, std::move(onViewClosed));
}
LuiView& GlobalUiManager::GetSceneView(LuiViewType viewType) const {
  return _currentSceneController->GetView(viewType);
}

// Open screens and the focus.

// A tooltip leaves the screen below it usable, and describes something there: it goes when that changes.
void GlobalUiManager::RegisterOpenedScreen(ILuiScreen& screen) {
  auto displayed = std::make_shared<LuiDisplayedScreen>();
  displayed->Screen = &screen;
  PutOnTop(_backNavigationStack, displayed);
  if (screen.Kind() == ScreenKind::Tooltip) return screen.SetInteractable(true);
  HideAllTooltips();
  PutOnTop(_navigableScreensStack, displayed);
  LetTopScreenBeUsed();
  EventSystemOf(CurrentUiInputsState).IgnoreHeldMove();  // the character was on its way
}

// A view that opens below a popup stays there, as it is seen: else nobody could close the popup.
void GlobalUiManager::PutOnTop(Stack& stack, const DisplayedScreenPtr& displayed) {
  auto& screen = *displayed->Screen;
  auto place = std::ranges::find_if(stack, [&](const DisplayedScreenPtr& other) {
    return screen.Kind() == ScreenKind::View && other->Screen && other->Screen->Kind() == ScreenKind::Popup &&
           !screen.ScreenObject().IsBelow(other->Screen->ScreenObject());
  });
  stack.insert(place, displayed);
}

// Alone, or together with the screen that it is a panel of.
void GlobalUiManager::LetTopScreenBeUsed() {
  auto& top = _navigableScreensStack.back()->Screen->ScreenObject();
  for (auto& displayed : _navigableScreensStack)
    if (auto& screen = displayed->Screen) screen->SetInteractable(top.IsBelow(screen->ScreenObject()));
}

void GlobalUiManager::UnregisterClosedScreen(const ILuiScreen& screen) {
  if (screen.Kind() != ScreenKind::Tooltip) HideAllTooltips();
  auto isClosed = [&](const DisplayedScreenPtr& displayed) {
    return !displayed->Screen || displayed->Screen.Get() == &screen;
  };
  std::erase_if(_backNavigationStack, isClosed);
  if (_navigableScreensStack.empty()) return;
  bool wasOnTop = isClosed(_navigableScreensStack.back());
  std::erase_if(_navigableScreensStack, isClosed);
  if (wasOnTop && !_navigableScreensStack.empty()) FocusTopScreen();
}

void GlobalUiManager::FocusTopScreen() {
  LetTopScreenBeUsed();
  if (_currentSceneController) _currentSceneController->HandleInputMapSwitch();
  RestoreFocus();
}

void GlobalUiManager::RestoreFocus() {
  if (_navigableScreensStack.empty()) return;
  auto top = _navigableScreensStack.back();
  auto& last = top->LastSelectedButton;
  // Also on what can't be pressed any more, unless its page leads on to something else: who goes on pressing
  // would leave by the default one.
  bool leadsOn =
      top->SelectDefaultButton && last && !last->IsUsable() && !last->Owner().FindInParents<KeepsSelection>();
  if (last && last->Owner().IsActive() && !leadsOn)
    last->Select();
  else if (top->SelectDefaultButton)
    (*top->SelectDefaultButton)();
  else
    top->Screen->SelectDefaultButton();
}

bool GlobalUiManager::CloseCurrentScreen() {
  if (Dropdown::CloseOpenOne() || TextInput::CancelOpenOne()) return true;
  if (_backNavigationStack.empty()) return false;
  auto displayed = _backNavigationStack.back();
  auto& screen = displayed->Screen;
  bool mayClose = screen && !displayed->BlockBackNavigation && screen->CanBeClosedWithBackButton();
  if (!mayClose || !screen->CanClose()) return false;
  if (auto& behaviour = displayed->AdditionalCloseBehaviour)
    Guarded(this, "what goes with a screen that is left", [&] { (*behaviour)(); });
  if (!screen) return true;
  screen->SetInteractable(false);
  screen->GoBack();
  return true;
}

LuiDisplayedScreen& GlobalUiManager::CurrentDisplayedScreen() const {
  if (_navigableScreensStack.empty()) throw OperationInvalid("no screen is open");
  return *_navigableScreensStack.back();
}

std::string GlobalUiManager::CurrentScreenName() const {
  if (_navigableScreensStack.empty() || !_navigableScreensStack.back()->Screen) return "";
  return UiUtils::GetParentScreenName(_navigableScreensStack.back()->Screen->ScreenObject());
}

void GlobalUiManager::RegisterLastSelectedButton() {
  auto& selected = EventSystemOf(CurrentUiInputsState).Selected();
  if (!_navigableScreensStack.empty() && selected)
    _navigableScreensStack.back()->LastSelectedButton = selected->Find<Selectable>();
}

void GlobalUiManager::ShowSelection() { EventSystemOf(CurrentUiInputsState).ShowSelection(); }

LuiDisplayedScreen* GlobalUiManager::ScreenOf(const Component& page) const {
  auto displayed = std::ranges::find_if(
      _navigableScreensStack.rbegin(), _navigableScreensStack.rend(), [&](const DisplayedScreenPtr& screen) {
        return screen->Screen && page.Owner().IsBelow(screen->Screen->ScreenObject());
      });
  return displayed == _navigableScreensStack.rend() ? nullptr : displayed->get();
}

void GlobalUiManager::RegisterSelectDefaultButtonOverride(const Component& page, Handler<> select) {
  if (auto* displayed = ScreenOf(page)) displayed->SelectDefaultButton = std::move(select);
}
void GlobalUiManager::UnregisterSelectDefaultButtonOverride(const Handler<>& select) {
  for (auto& displayed : _navigableScreensStack)
    if (displayed->SelectDefaultButton == select) displayed->SelectDefaultButton.reset();
}
void GlobalUiManager::RegisterCloseScreenAdditionalBehaviour(const Component& page, Handler<> behaviour) {
  if (auto* displayed = ScreenOf(page)) displayed->AdditionalCloseBehaviour = std::move(behaviour);
}
void GlobalUiManager::UnregisterCloseScreenAdditionalBehaviour(const Handler<>& behaviour) {
  for (auto& displayed : _navigableScreensStack)
    if (displayed->AdditionalCloseBehaviour == behaviour) displayed->AdditionalCloseBehaviour.reset();
}

// Only popups outlive their scene: whoever sees one must still be able to close it.
void GlobalUiManager::LeaveScene(const std::string&) {
  Get<DialogPlayer>().Stop();
  HideAllTooltips();
  auto belongsToScene = [](const DisplayedScreenPtr& displayed) {
    return !displayed->Screen || displayed->Screen->Kind() != ScreenKind::Popup;
  };
  std::erase_if(_navigableScreensStack, belongsToScene);
  std::erase_if(_backNavigationStack, belongsToScene);
}

Dispatcher& GlobalUiManager::EventSystemOf(UiInputsState state) const {
  switch (state) {
    case UiInputsState::Base:
      return *_baseEventSystem;
    case UiInputsState::Tutorial:
      return *_tutorialEventSystem;
    case UiInputsState::NoInputs:
      return *_noInputsEventSystem;
  }
  throw ArgumentOutOfRange("state", state);
}

void GlobalUiManager::SwitchEventSystem(UiInputsState state) {
  auto& next = EventSystemOf(state);
  auto& previous = EventSystemOf(CurrentUiInputsState);
  CurrentUiInputsState = state;
  previous.Owner().SetActive(false);
  next.TakeSelection(previous);
  next.Owner().SetActive(true);
}

void GlobalUiManager::ChangeInputsHold(UiInputsState before, UiInputsState now) {
  using enum UiInputsState;
  auto holdsOf = [this](UiInputsState state) -> int& { return _inputsHolds.at(static_cast<size_t>(state)); };
  --holdsOf(before);
  ++holdsOf(now);
  auto strictest = holdsOf(NoInputs) > 0 ? NoInputs : holdsOf(Tutorial) > 0 ? Tutorial : Base;
  if (strictest == CurrentUiInputsState) return;
  SwitchEventSystem(strictest);
  if (strictest != Base) Managers::PlayerInputs->CancelActionButtonsUsage();
}

void GlobalUiManager::LeavePauses() {
  for (auto& popup : std::vector(_openedPopups))
    if (popup && popup->StopsTime()) popup->CloseWhenAllowed();
  if (_currentSceneController) _currentSceneController->ClosePauses();
}

// Script events.

void GlobalUiManager::RegisterScriptEventCallback(const std::string& eventName, Action callback) {
  _scriptEventCallbacks[eventName] = std::move(callback);
}
void GlobalUiManager::UnregisterScriptEventCallback(const std::string& eventName) {
  _scriptEventCallbacks.Remove(eventName);
}
void GlobalUiManager::TriggerScriptEvent(const std::string& eventName) {
  auto* registered = _scriptEventCallbacks.Find(eventName);
  if (!registered || !*registered) return;
  Action callback = *registered;       // it may unregister itself
  Guarded(this, eventName, callback);  // a screen that tells of its end must come to it
}

LuiButton* GlobalUiManager::ButtonOf(const std::string& id) const {
  auto* button = ButtonsById.Find(id);
  return button ? button->Get() : nullptr;
}

// Over everything.

void GlobalUiManager::ToggleInputBlocker(bool toggle) { _inputBlocker->SetActive(toggle); }
void GlobalUiManager::ToggleCutsceneBorders(bool toggle) {
  _cutsceneBorders->SetDisplayed(toggle, false, false);
}
// In real time: whatever opens behind it may stop the game.
void GlobalUiManager::ToggleBlackOverlay(bool toggle, bool instant) {
  _blackOverlay->SetDisplayed(toggle, instant, true);
  toggle ? _unseen.TakeOver() : _unseen.Release();
}
void GlobalUiManager::SetBlackOverlayColor(Color color) {
  color.a = _blackOverlayImage->Color.a;
  _blackOverlayImage->Color = color;
}
void GlobalUiManager::ToggleLoader(bool toggle) { _loader->SetDisplayed(toggle, true); }

namespace {
void FadeText(Label& text, float alpha) {
  constexpr float Duration = 0.5f;
  KillTweens(text);
  Color color = text.Color;
  color.a = alpha;
  TweenTo(text, &Graphic::Color, color, Duration);
}
}  // namespace

void GlobalUiManager::ShowForegroundText(const std::string& text) {
  _foregroundText->Text = text;
  FadeText(*_foregroundText, 1);
}
void GlobalUiManager::HideForegroundText() { FadeText(*_foregroundText, 0); }

void GlobalUiManager::DisplayNotification(const std::string& text) {
  _notification->AddNotificationToQueue(text);
}

// Popups.

SceneObject& GlobalUiManager::InstantiatePopup(const AssetRef<SceneObject>& popup) {
  auto original = popup.Load();
  if (!original->Find<LuiPopup>()) throw ArgumentInvalid("'" + popup.Key() + "' is no popup");
  RegisterLastSelectedButton();
  auto& object = Instantiate(*original, _popupCanvas.Get());
  RegisterOpenedPopup(object.Get<LuiPopup>());
  return object;
}

void GlobalUiManager::RegisterOpenedPopup(LuiPopup& popup) {
  _openedPopups.emplace_back(&popup);
  RegisterOpenedScreen(popup);
  Managers::PlayerInputs->SetCharacterActionsActive(false);
}

void GlobalUiManager::PopupClosed(LuiPopup& popup) {
  std::erase_if(_openedPopups, [&](auto& opened) { return !opened || opened.Get() == &popup; });
  UnregisterClosedScreen(popup);
}

bool GlobalUiManager::IsPopupOpen() const {
  return std::ranges::any_of(_openedPopups, [](auto& popup) { return static_cast<bool>(popup); });
}

LuiPopup* GlobalUiManager::TopPopup() const {
  auto top =
      std::find_if(_openedPopups.rbegin(), _openedPopups.rend(), [](auto& popup) { return bool(popup); });
  return top == _openedPopups.rend() ? nullptr : top->Get();
}

bool GlobalUiManager::IsMenuOpen() const {
  return IsPopupOpen() || (_currentSceneController && !_currentSceneController->IsDefaultViewDisplayed());
}

void GlobalUiManager::CloseAllPopups() {
  auto opened = _openedPopups;
  for (size_t i = opened.size(); i-- > 0;)
    if (opened[i]) opened[i]->Close();
}

// Dialogs.

Routine GlobalUiManager::StartDialogs(Ref<DialogSequenceConfig> sequence, bool activateInputsAfterDialog) {
  return Get<DialogPlayer>().Play(sequence, activateInputsAfterDialog);
}

// Tooltips.

void GlobalUiManager::DisplayTooltip(const Ref<DescribableItemTooltipUiHandler>& panel,
                                     const IDescribableItem* item, const SceneObject& pressPosition) {
  if (!item) return;
  HideAllTooltips();
  panel->ShowItemDescription(*item);
  panel->Get<LuiTooltip>().Display(&pressPosition);
  ToggleTooltipBlackBackground(true);
}

void GlobalUiManager::DisplaySkillDescriptionTooltip(const IDescribableItem* skill,
                                                     const SceneObject& pressPosition) {
  DisplayTooltip(_contextualTooltips.Skill, skill, pressPosition);
}
void GlobalUiManager::DisplayAffixDescriptionTooltip(const IDescribableItem* affix,
                                                     const SceneObject& pressPosition) {
  DisplayTooltip(_contextualTooltips.Affix, affix, pressPosition);
}
void GlobalUiManager::DisplayStatusDescriptionTooltip(const IDescribableItem* status,
                                                      const SceneObject& pressPosition) {
  DisplayTooltip(_contextualTooltips.Status, status, pressPosition);
}
void GlobalUiManager::DisplayPassiveDescriptionTooltip(const IDescribableItem* passive,
                                                       const SceneObject& pressPosition) {
  DisplayTooltip(_contextualTooltips.Passive, passive, pressPosition);
}
void GlobalUiManager::DisplayBiElemDescriptionTooltip(const IDescribableItem* biElem,
                                                      const SceneObject& pressPosition) {
  DisplayTooltip(_contextualTooltips.BiElem, biElem, pressPosition);
}

void GlobalUiManager::HideAllTooltips() {
  auto& [affix, skill, status, passive, biElem] = _contextualTooltips;
  for (auto* panel : {&affix, &skill, &status, &passive, &biElem})
    if (*panel) (*panel)->Get<LuiTooltip>().Hide();
  ToggleTooltipBlackBackground(false);
}

void GlobalUiManager::ToggleTooltipBlackBackground(bool toggle) {
  if (_contextualTooltipsBackground) _contextualTooltipsBackground->SetActive(toggle);
}

void GlobalUiManager::FillWithCorruptedNumbers(int number, const std::vector<Ref<Image>>& images) const {
  int left = std::max(number, 0);
  for (size_t i = images.size(); i-- > 0; left /= 10) {
    images[i]->Owner().SetActive(number > 0 || i == 0);
    images[i]->Sprite = _corruptedNumberSprites.at(left % 10);
  }
}

// For whoever plays without a window.
static const StateReport screens("screens",
                                 "the open screens by name, the lowest first, and what the interface hears",
                                 [](auto&) {
                                   auto& ui = Managers::GlobalUi;
                                   return ui ? ui->DescribeScreens() : Json();
                                 });

Json GlobalUiManager::DescribeScreens() const {
  auto namesOf = [](const Stack& stack) {
    Json names = Json::array();
    for (auto& displayed : stack)
      if (displayed->Screen) names.push_back(displayed->Screen->ScreenObject().Name);
    return names;
  };
  return {{"current", CurrentScreenName()},
          {"navigable", namesOf(_navigableScreensStack)},
          {"back", namesOf(_backNavigationStack)},
          {"inputs", NameOf(CurrentUiInputsState)}};
}

}  // namespace game
