#include "engine/template.h"
#include "game/core/managers.h"
#include "game/progression/character_progression_config.h"
#include "game/story/cutscenes/cutscene_action.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/framework/lui_tabs_view.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/popups/character_details_ui_handler.h"

// Steps of cutscenes: menus and popups, for whoever is to learn them.

namespace game {

using namespace engine;

class ShowSceneViewCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _viewType)

  Routine ExecuteAction() override {
    Managers::GlobalUi->ShowSceneView(_viewType);
    co_return;
  }

 private:
  LuiViewType _viewType = LuiViewType::None;
};
CUTSCENE_ACTION(ShowSceneView, ShowSceneViewCutsceneActionConfig);

class ShowTabInViewCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _view, _tabIndex)

  Routine ExecuteAction() override {
    Managers::GlobalUi->GetSceneView(_view).Owner().GetInChildren<BasicLuiTabsView>().ShowTab(_tabIndex);
    co_return;
  }

 private:
  LuiViewType _view = LuiViewType::None;
  int _tabIndex = 0;
};
CUTSCENE_ACTION(ShowTabInView, ShowTabInViewCutsceneActionConfig);

namespace {
// A step that waits for its end would wait for ever.
void FindMistakesOfPopup(const AssetRef<SceneObject>& popup, const FunctionRef<const std::string&>& tell) {
  auto* component = popup.HasKey() ? popup.Load()->Find<LuiPopup>() : nullptr;
  if (!component) return tell("there is no popup to open");
  if (!*component->Field<bool>("_sendEventWhenClosing"))
    tell("'" + popup.Key() + "' doesn't tell when it is closed: it needs _sendEventWhenClosing");
}
}  // namespace

class OpenPopupCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _popupToOpen)

  Routine ExecuteAction() override {
    Managers::GlobalUi->InstantiatePopup(_popupToOpen);
    co_return;
  }
  bool OpensPopup() const override { return true; }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    FindMistakesOfPopup(_popupToOpen, tell);
  }

 private:
  AssetRef<SceneObject> _popupToOpen;
};
CUTSCENE_ACTION(OpenPopup, OpenPopupCutsceneActionConfig);

class OpenCharacterDetailsPopupCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _characterDetailsPopup, _characterToDisplay)

  Routine ExecuteAction() override {
    auto& popup = Managers::GlobalUi->InstantiatePopup(_characterDetailsPopup);
    popup.GetInChildren<CharacterDetailsUiHandler>().Initialize(_characterToDisplay);
    co_return;
  }
  bool OpensPopup() const override { return true; }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override {
    FindMistakesOfPopup(_characterDetailsPopup, tell);
    if (!_characterToDisplay) tell("_characterToDisplay is missing");
  }

 private:
  AssetRef<SceneObject> _characterDetailsPopup;
  Ref<CharacterProgressionConfig> _characterToDisplay;
};
CUTSCENE_ACTION(OpenCharacterDetailsPopup, OpenCharacterDetailsPopupCutsceneActionConfig);

class CloseAllPopupsCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)

  Routine ExecuteAction() override {
    Managers::GlobalUi->CloseAllPopups();
    co_return;
  }
};
CUTSCENE_ACTION(CloseAllPopups, CloseAllPopupsCutsceneActionConfig);

class CloseCurrentViewCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)

  Routine ExecuteAction() override {
    Managers::GlobalUi->CurrentSceneController()->CloseCurrentViews(1);
    co_return;
  }
};
CUTSCENE_ACTION(CloseCurrentView, CloseCurrentViewCutsceneActionConfig);

// Takes the interface from the player, or gives it back. The character stays where it is.
class ToggleInputBlockerCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _toggle)

  Routine ExecuteAction() override {
    Managers::Cutscenes->HoldInputs(_toggle ? UiInputsState::NoInputs : UiInputsState::Base);
    co_return;
  }

 private:
  bool _toggle = false;
};
CUTSCENE_ACTION(ToggleInputBlocker, ToggleInputBlockerCutsceneActionConfig);

}  // namespace game
