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

void LuiViewsController::OnCreated() {
  for (auto& view : _sceneViews) {
    if (_viewsByType.Contains(view->ViewType()))
      throw OperationInvalid(fmt::format("there are two views {}", NameOf(view->ViewType())));
    RegisterView(*view, view->ViewType());
  }
}

void LuiViewsController::OnStarted() {
  if (Managers::GlobalUi && _controllerType != LuiControllerType::Sub)
    Managers::GlobalUi->RegisterLuiController(*this, _controllerType == LuiControllerType::Global);
  if (_defaultView) ShowView(*_defaultView);
}

// A panel that comes back has the views that it had.
void LuiViewsController::OnEnabled() {
  if (Managers::GlobalUi)
    for (auto& displayed : _viewsStack) Managers::GlobalUi->RegisterOpenedScreen(*displayed.View);
  HandleTimeScale();
}

void LuiViewsController::OnDisabled() {
  _timeStop.Set(false);
  if (!Managers::GlobalUi) return;
  for (size_t i = _viewsStack.size(); i-- > 0;)
    if (auto view = _viewsStack[i].View) Managers::GlobalUi->UnregisterClosedScreen(*view);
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

void LuiViewsController::ShowView(LuiViewType viewType, Action onViewClosed) {
  ShowView(GetView(viewType), std::move(onViewClosed));
}

void LuiViewsController::ShowView(LuiView& view, Action onViewClosed) {
  if (view.DisplayType() == LuiViewDisplayType::Stacked)
    for (auto& displayed : _viewsStack) displayed.View->SetDisplayed(false);
  if (view.DisplayType() == LuiViewDisplayType::Single)
    while (!_viewsStack.empty()) CloseTopView(true);
  PushViewToStack(view, std::move(onViewClosed));
  view.SetDisplayed(true);
  HandleInputMapSwitch();
  HandleTimeScale();
}

void LuiViewsController::PushViewToStack(LuiView& view, Action onViewClosed) {
  _viewsStack.push_back({&view, std::move(onViewClosed)});
  view.Controller = this;
  if (!Managers::GlobalUi) return;
  Managers::GlobalUi->RegisterLastSelectedButton();
  Managers::GlobalUi->RegisterOpenedScreen(view);
}

LuiViewDisplayType LuiViewsController::CloseTopView(std::optional<bool> instant) {
  auto [view, onViewClosed] = std::move(_viewsStack.back());
  _viewsStack.pop_back();
  if (onViewClosed) Guarded(this, "what waits for a closed view", onViewClosed);
  view->SetDisplayed(false, instant);
  if (Managers::GlobalUi) Managers::GlobalUi->UnregisterClosedScreen(*view);
  return view->DisplayType();
}

void LuiViewsController::CloseCurrentViews(int amount) {
  if (amount <= 0 || _viewsStack.empty()) return;
  if (HasOnlyDefaultView()) {
    if (auto onViewClosed = _viewsStack.back().OnViewClosed) onViewClosed();
    return;
  }
  auto closedType = LuiViewDisplayType::Stacked;
  for (; amount > 0 && !_viewsStack.empty(); --amount) closedType = CloseTopView();
  if (_viewsStack.empty() && _defaultView) PushViewToStack(*_defaultView, {});
  ShowAgain(closedType);
  if (Managers::GlobalUi) Managers::GlobalUi->RestoreFocus();  // what is selected has to be seen first
  HandleInputMapSwitch();
  HandleTimeScale();
}

// A chain of additive views stands on the first that is not.
void LuiViewsController::ShowAgain(LuiViewDisplayType closed) {
  if (_viewsStack.empty()) return;
  auto& top = CurrentView();
  if (closed == LuiViewDisplayType::Single) return top.SetDisplayed(true);
  if (closed == LuiViewDisplayType::Additive && top.Owner().IsActive()) return;
  for (size_t i = _viewsStack.size(); i-- > 0;) {
    auto& view = *_viewsStack[i].View;
    view.SetDisplayed(true);
    if (view.DisplayType() != LuiViewDisplayType::Additive) break;
  }
}

void LuiViewsController::CloseAllViews() {
  while (!_viewsStack.empty()) CloseTopView();
  if (_defaultView) {
    PushViewToStack(*_defaultView, {});
    _defaultView->SetDisplayed(true);
  }
  HandleInputMapSwitch();
  HandleTimeScale();
}

void LuiViewsController::HandleInputMapSwitch() const {
  if (Managers::PlayerInputs)
    Managers::PlayerInputs->SetCharacterActionsActive(IsDefaultViewDisplayed() &&
                                                      _defaultViewHasCharacterControlActive);
}

void LuiViewsController::HandleTimeScale() {
  _timeStop.Set(
      std::ranges::any_of(_viewsStack, [](auto& displayed) { return displayed.View->PausesTime(); }));
}

}  // namespace game
