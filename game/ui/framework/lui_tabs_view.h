#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/controls.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/controls/action_hint.h"
#include "game/ui/controls/scheme_followers.h"
#include "game/ui/framework/lui_view.h"

namespace game {

class UnlockableMechanicConfig;

// Chooses a page. One that is still locked tells what to do for it.
class LuiTabButton : public engine::Component {
 public:
  AUTHORED(engine::Component, _unlockableMechanic, _unselectedTabGraphics, _selectedTabGraphics,
           _unavailableGraphics, _label)

  bool IsUnlocked() const;
  void Initialize(int index, std::function<void(int)> onClickCallback);
  void InitializeLabel(const std::string& buttonLabel);
  void UpdateIndex(int index) { _index = index; }
  void SetSelected(bool isSelected);
  void SetAvailable(bool isAvailable);

 private:
  Ref<UnlockableMechanicConfig> _unlockableMechanic;  // none: it is always there
  Ref<engine::SceneObject> _unselectedTabGraphics, _selectedTabGraphics, _unavailableGraphics;
  std::vector<Ref<engine::Label>> _label;  // all show the same
  int _index = 0;
  std::function<void(int)> _onClickCallback;

  void OnClick();
};

// A row of buttons, each with a page of its own, of which one is seen. Whether a page is available is asked
// each time the tabs come up.
class BasicLuiTabsView : public SchemeFollower {
 public:
  AUTHORED(SchemeFollower, _tabButtonsParent, _tabViewsParent, _previousTab, _nextTab)

  void ShowTab(int index);  // the last one for any beyond it; does nothing while it is locked
  void RemoveTab(int tabIndex);
  int CurrentlySelectedTab() const { return _currentlySelectedTab; }

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  struct TabViewWithButton {
    Ref<LuiTabButton> TabButton;
    Ref<LuiView> TabView;
    bool IsAvailable = false;

    void SetSelected(bool isSelected) const;
    void SetAvailable();
  };

  Ref<engine::SceneObject> _tabButtonsParent, _tabViewsParent;  // their children are paired in order
  ActionHint _previousTab, _nextTab;

  std::string _parentScreenName;
  std::vector<TabViewWithButton> _tabs;
  int _currentlySelectedTab = 0;

  void Step(int direction);
  void SelectFirstAvailable();
  void OnGoToPreviousTab(const engine::InputContext& context);
  void OnGoToNextTab(const engine::InputContext& context);
  void UpdateControlScheme(const std::string& currentControlScheme) override;
};

}  // namespace game
