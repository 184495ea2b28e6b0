#pragma once

#include <functional>
#include <vector>

#include "engine/ordered_map.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/framework/time_stop.h"

namespace game {

enum class LuiControllerType {
  Global = 0,  // of views that stay through scene changes
  Scene = 1,   // of the current scene
  Sub = 2      // of one panel
};

// Keeps the views of one scope on a stack, the last one on top. While one of them pauses time, game time
// stands still; while the default view lies on top, the player may control the character.
class LuiViewsController : public engine::Component {
 public:
  AUTHORED(engine::Component, _controllerType, _defaultView, _sceneViews,
           _defaultViewHasCharacterControlActive)
  using Action = std::function<void()>;

  void ShowView(LuiView& view, Action onViewClosed = {});
  void ShowView(LuiViewType viewType, Action onViewClosed = {});
  void CloseView(LuiView& view);  // also below others; nothing when it is gone
  void CloseCurrentViews(int amount);
  void CloseAllViews();
  void ClosePauses();  // menus that stop time, and that the player could leave

  LuiView& GetView(LuiViewType viewType) const;  // an error when there is none
  LuiView* TryGetView(LuiViewType viewType) const;
  void RegisterView(LuiView& view, LuiViewType viewType);
  LuiView& CurrentView() const;
  bool IsDefaultViewDisplayed() const;
  bool IsOpen(const LuiView& view) const;  // maybe below others
  bool IsHiddenByOthers(const LuiView& view) const;
  bool HasOnlyDefaultView() const { return _viewsStack.size() == 1 && IsDefaultViewDisplayed(); }
  void ForgetView(const LuiView& view);  // that somebody destroyed

  void HandleInputMapSwitch() const;

  void OnCreated() override;
  void OnEnabled() override;
  void OnStarted() override;
  void OnDisabled() override;

 private:
  struct DisplayedView {
    Ref<LuiView> View;
    Action OnViewClosed;
  };

  LuiControllerType _controllerType = LuiControllerType::Scene;
  Ref<LuiView> _defaultView;
  std::vector<Ref<LuiView>> _sceneViews;
  bool _defaultViewHasCharacterControlActive = false;

  engine::OrderedMap<LuiViewType, Ref<LuiView>> _viewsByType;
  std::vector<DisplayedView> _viewsStack;
  TimeStop _timeStop;

  void PushViewToStack(LuiView& view, Action onViewClosed);
  std::vector<Action> TakeOffStack(size_t amount, std::optional<bool> instant = {});  // who waited for them
  void Tell(const std::vector<Action>& waiting);
  void KeepDefaultView();
  void ReturnToView(const LuiView& view);
  void ShowTopViews();
  void HandleTimeScale();
};

// Views that many scenes have. They join the controller that they stand below.
class LuiSharedViews : public engine::Component {
 public:
  AUTHORED(engine::Component, _views)
  void OnCreated() override;

 private:
  std::vector<Ref<LuiView>> _views;
};

}  // namespace game
