#include "game/ui/framework/lui_views_controller.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiViewsController);
REGISTER_TYPE(LuiSharedViews);

void LuiViewsController::OnCreated() {
  for (auto& view : _sceneViews) {
    if (_viewsByType.Contains(view->ViewType()))
      throw OperationInvalid(fmt::format("there are two views {}", NameOf(view->ViewType())));
    RegisterView(*view, view->ViewType());
  }
}

void LuiViewsController::OnStarted() {
  if (_controllerType != LuiControllerType::Sub)
    Managers::GlobalUi->RegisterLuiController(*this, _controllerType == LuiControllerType::Global);
  if (_defaultView) ShowView(*_defaultView);
}

// A panel that comes back has the views that it had.
void LuiViewsController::OnEnabled() {
  for (auto& displayed : _viewsStack) Managers::GlobalUi->RegisterOpenedScreen(*displayed.View);
  HandleTimeScale();
}

void LuiViewsController::OnDisabled() {
  _timeStop.Set(false);
  for (size_t i = _viewsStack.size(); i-- > 0;)
    Managers::GlobalUi->UnregisterClosedScreen(*_viewsStack[i].View);
}

void LuiViewsController::RegisterView(LuiView& view, LuiViewType viewType) { _viewsByType[viewType] = &view; }

LuiView* LuiViewsController::TryGetView(LuiViewType viewType) const {
  auto* view = _viewsByType.Find(viewType);
  return view ? view->Get() : nullptr;
}
LuiView& LuiViewsController::GetView(LuiViewType viewType) const {
  auto* view = TryGetView(viewType);
  if (!view) throw ArgumentInvalid(fmt::format("'{}' has no view {}", Name(), NameOf(viewType)));
  return *view;
}

LuiView& LuiViewsController::CurrentView() const {
  if (_viewsStack.empty()) throw OperationInvalid("no view is open");
  return *_viewsStack.back().View;
}
bool LuiViewsController::IsDefaultViewDisplayed() const {
  return !_viewsStack.empty() && _defaultView && _viewsStack.back().View == _defaultView;
}

bool LuiViewsController::IsOpen(const LuiView& view) const {
  return std::ranges::any_of(_viewsStack, [&](auto& displayed) { return displayed.View.Get() == &view; });
}

bool LuiViewsController::IsHiddenByOthers(const LuiView& view) const {
  for (size_t i = _viewsStack.size(); i-- > 0 && _viewsStack[i].View.Get() != &view;)
    if (_viewsStack[i].View->DisplayType() != LuiViewDisplayType::Additive) return true;
  return false;
}

void LuiViewsController::ShowView(LuiViewType viewType, Action onViewClosed) {
  ShowView(GetView(viewType), std::move(onViewClosed));
}

void LuiViewsController::ShowView(LuiView& view, Action onViewClosed) {
  if (auto open = std::ranges::find(_viewsStack, &view, [](auto& displayed) { return displayed.View.Get(); });
      open != _viewsStack.end()) {
    if (onViewClosed) open->OnViewClosed = std::move(onViewClosed);
    return ReturnToView(view);
  }
  if (view.DisplayType() == LuiViewDisplayType::Single) Tell(TakeOffStack(_viewsStack.size(), true));
  if (view.DisplayType() != LuiViewDisplayType::Additive)
    for (auto& displayed : _viewsStack) displayed.View->SetDisplayed(false);
  PushViewToStack(view, std::move(onViewClosed));
  view.SetDisplayed(true);
  HandleInputMapSwitch();
  HandleTimeScale();
}

void LuiViewsController::PushViewToStack(LuiView& view, Action onViewClosed) {
  _viewsStack.push_back({&view, std::move(onViewClosed)});
  view.Controller = this;
  Managers::GlobalUi->RegisterLastSelectedButton();
  Managers::GlobalUi->RegisterOpenedScreen(view);
}

std::vector<LuiViewsController::Action> LuiViewsController::TakeOffStack(size_t amount,
                                                                         std::optional<bool> instant) {
  std::vector<Action> waiting;
  for (; amount > 0 && !_viewsStack.empty(); --amount) {
    auto [view, onViewClosed] = std::move(_viewsStack.back());
    _viewsStack.pop_back();
    view->SetDisplayed(false, instant);
    Managers::GlobalUi->UnregisterClosedScreen(*view);
    if (onViewClosed) waiting.push_back(std::move(onViewClosed));
  }
  return waiting;
}

// They may open the next view, or the same one again.
void LuiViewsController::Tell(const std::vector<Action>& waiting) {
  for (auto& onViewClosed : waiting) Guarded(this, "what waits for a closed view", onViewClosed);
}

void LuiViewsController::KeepDefaultView() {
  if (_viewsStack.empty() && _defaultView) PushViewToStack(*_defaultView, {});
}

void LuiViewsController::CloseCurrentViews(int amount) {
  if (amount <= 0 || _viewsStack.empty()) return;
  if (HasOnlyDefaultView()) {
    if (auto onViewClosed = _viewsStack.back().OnViewClosed) onViewClosed();
    return;
  }
  auto waiting = TakeOffStack(static_cast<size_t>(amount));
  KeepDefaultView();
  Tell(waiting);
  ShowTopViews();
}

void LuiViewsController::ReturnToView(const LuiView& view) {
  auto above = std::ranges::find(_viewsStack.rbegin(), _viewsStack.rend(), &view,
                                 [](auto& displayed) { return displayed.View.Get(); }) -
               _viewsStack.rbegin();
  if (above == 0) return;
  Tell(TakeOffStack(static_cast<size_t>(above)));
  ShowTopViews();
}

void LuiViewsController::CloseView(LuiView& view) {
  auto place = std::ranges::find(_viewsStack, &view, [](auto& displayed) { return displayed.View.Get(); });
  if (place == _viewsStack.end()) return;
  if (place + 1 == _viewsStack.end()) return CloseCurrentViews(1);
  bool isSeen = view.IsDisplayed();
  auto onViewClosed = std::move(place->OnViewClosed);
  _viewsStack.erase(place);
  view.SetDisplayed(false);
  Managers::GlobalUi->UnregisterClosedScreen(view);
  if (onViewClosed) Tell({onViewClosed});
  isSeen ? ShowTopViews() : HandleTimeScale();
}

void LuiViewsController::CloseAllViews() {
  auto waiting = TakeOffStack(_viewsStack.size());
  KeepDefaultView();
  Tell(waiting);
  ShowTopViews();
}

void LuiViewsController::ClosePauses() {
  while (!_viewsStack.empty() && CurrentView().PausesTime() && CurrentView().CanBeClosedWithBackButton() &&
         !HasOnlyDefaultView())
    CloseCurrentViews(1);
}

void LuiViewsController::ForgetView(const LuiView& view) {
  bool wasOpen =
      std::erase_if(_viewsStack, [&](auto& displayed) { return displayed.View.Get() == &view; }) > 0;
  if (!wasOpen || !IsActiveAndEnabled()) return;
  Managers::GlobalUi->UnregisterClosedScreen(view);
  KeepDefaultView();
  ShowTopViews();
}

// A chain of additive views stands on the first that is not.
void LuiViewsController::ShowTopViews() {
  for (size_t i = _viewsStack.size(); i-- > 0;) {
    auto view = _viewsStack[i].View;
    if (!view->IsDisplayed()) view->SetDisplayed(true);
    if (view->DisplayType() != LuiViewDisplayType::Additive) break;
  }
  Managers::GlobalUi->RestoreFocus();  // what is selected has to be seen first
  HandleInputMapSwitch();
  HandleTimeScale();
}

// The character stands still below a popup, too.
void LuiViewsController::HandleInputMapSwitch() const {
  bool isCovered = Managers::GlobalUi->IsPopupOpen();
  Managers::PlayerInputs->SetCharacterActionsActive(!isCovered && IsDefaultViewDisplayed() &&
                                                    _defaultViewHasCharacterControlActive);
}

void LuiViewsController::HandleTimeScale() {
  _timeStop.Set(
      std::ranges::any_of(_viewsStack, [](auto& displayed) { return displayed.View->PausesTime(); }));
}

void LuiSharedViews::OnCreated() {
  auto* controller = Owner().FindInParents<LuiViewsController>();
  if (!controller) throw OperationInvalid(fmt::format("'{}' stands below no controller", Name()));
  for (auto& view : _views) controller->RegisterView(*view, view->ViewType());
}

}  // namespace game
