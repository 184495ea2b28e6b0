#include "game/ui/framework/lui_tabs_view.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiTabButton, Button);
REGISTER_TYPE(BasicLuiTabsView);

using UiUtils::SetShown;

bool LuiTabButton::IsUnlocked() const { return !_unlockableMechanic || _unlockableMechanic->IsUnlocked(); }

void LuiTabButton::Initialize(int index, std::function<void(int)> onClickCallback) {
  _index = index;
  _onClickCallback = std::move(onClickCallback);
  Get<Button>().Clicked += {this, &LuiTabButton::OnClick};
}

void LuiTabButton::InitializeLabel(const std::string& buttonLabel) {
  for (auto& label : _label) label->Text = buttonLabel;
}

void LuiTabButton::OnClick() {
  if (IsUnlocked()) return _onClickCallback(_index);
  std::string objective = _unlockableMechanic->ObjectiveDescription();
  if (!objective.empty()) Managers::GlobalUi->OpenSimplePopup(objective);
}

void LuiTabButton::SetSelected(bool isSelected) {
  SetShown(_selectedTabGraphics, isSelected);
  SetShown(_unselectedTabGraphics, !isSelected);
}
void LuiTabButton::SetAvailable(bool isAvailable) { SetShown(_unavailableGraphics, !isAvailable); }

void BasicLuiTabsView::TabViewWithButton::SetSelected(bool isSelected) const {
  TabButton->SetSelected(isSelected);
  TabView->SetDisplayed(isSelected, true, true);
}
void BasicLuiTabsView::TabViewWithButton::SetAvailable() {
  IsAvailable = TabButton->IsUnlocked();
  TabButton->SetAvailable(IsAvailable);
}

void BasicLuiTabsView::OnCreated() {
  _parentScreenName = UiUtils::GetParentScreenName(Owner());
  auto buttons = UiUtils::DirectChildren<LuiTabButton>(*_tabButtonsParent);
  auto views = UiUtils::DirectChildren<LuiView>(*_tabViewsParent);
  if (buttons.size() != views.size()) return;
  for (size_t i = 0; i < buttons.size(); ++i) {
    buttons[i]->Initialize(static_cast<int>(i), [tabs = Ref(this)](int index) { tabs->ShowTab(index); });
    _tabs.push_back({buttons[i], views[i]});
    _tabs.back().SetSelected(false);
    _tabs.back().SetAvailable();
  }
  SelectFirstAvailable();
}

void BasicLuiTabsView::SelectFirstAvailable() {
  auto first = std::ranges::find_if(
      _tabs, [](auto& tab) { return tab.IsAvailable && tab.TabButton->Owner().IsActiveSelf(); });
  _currentlySelectedTab = first == _tabs.end() ? 0 : static_cast<int>(first - _tabs.begin());
  if (first != _tabs.end()) first->SetSelected(true);
}

void BasicLuiTabsView::OnEnabled() {
  if (_tabs.empty()) return;
  for (auto& tab : _tabs) tab.SetAvailable();
  if (!_tabs[_currentlySelectedTab].TabView->Owner().IsActiveSelf())
    SelectFirstAvailable();  // none was, before
  SchemeFollower::OnEnabled();
  auto& inputs = *Managers::PlayerInputs;
  inputs.RegisterControllerUiAction(_parentScreenName, _previousTab.Action,
                                    {this, &BasicLuiTabsView::OnGoToPreviousTab});
  inputs.RegisterControllerUiAction(_parentScreenName, _nextTab.Action,
                                    {this, &BasicLuiTabsView::OnGoToNextTab});
}

void BasicLuiTabsView::OnDisabled() {
  SchemeFollower::OnDisabled();
  auto& inputs = *Managers::PlayerInputs;
  inputs.UnregisterControllerUiAction(_parentScreenName, _previousTab.Action,
                                      {this, &BasicLuiTabsView::OnGoToPreviousTab});
  inputs.UnregisterControllerUiAction(_parentScreenName, _nextTab.Action,
                                      {this, &BasicLuiTabsView::OnGoToNextTab});
}

void BasicLuiTabsView::UpdateControlScheme(const std::string& scheme) {
  _previousTab.Update(scheme);
  _nextTab.Update(scheme);
}

void BasicLuiTabsView::ShowTab(int index) {
  if (_tabs.empty()) return;
  index = std::clamp(index, 0, static_cast<int>(_tabs.size()) - 1);
  if (!_tabs[index].IsAvailable || index == _currentlySelectedTab) return;
  Managers::GlobalUi->HideAllTooltips();  // they describe something on the page that goes
  _tabs[_currentlySelectedTab].SetSelected(false);
  _currentlySelectedTab = index;
  _tabs[index].SetSelected(true);
}

void BasicLuiTabsView::OnGoToPreviousTab(const InputContext& context) {
  if (context.Phase == InputPhase::Performed) Step(-1);
}
void BasicLuiTabsView::OnGoToNextTab(const InputContext& context) {
  if (context.Phase == InputPhase::Performed) Step(1);
}

// To the next available one, and around. The focus comes along, unless the page knows a better place for it:
// where it was can't be seen any more.
void BasicLuiTabsView::Step(int direction) {
  int count = static_cast<int>(_tabs.size());
  for (int i = 1; i < count; ++i) {
    int index = (_currentlySelectedTab + direction * i + count * count) % count;
    if (!_tabs[index].IsAvailable) continue;
    ShowTab(index);
    if (!HasFocus(_tabs[index].TabView->Owner())) _tabs[index].TabButton->Get<Button>().Select();
    return;
  }
}

void BasicLuiTabsView::RemoveTab(int tabIndex) {
  if (tabIndex < 0 || tabIndex >= static_cast<int>(_tabs.size())) return;
  Destroy(_tabs[tabIndex].TabButton->Owner());
  Destroy(_tabs[tabIndex].TabView->Owner());
  _tabs.erase(_tabs.begin() + tabIndex);
  for (size_t i = 0; i < _tabs.size(); ++i) _tabs[i].TabButton->UpdateIndex(static_cast<int>(i));
  if (tabIndex == _currentlySelectedTab)
    SelectFirstAvailable();
  else if (tabIndex < _currentlySelectedTab)
    --_currentlySelectedTab;
}

}  // namespace game
