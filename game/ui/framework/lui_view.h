#pragma once

#include <optional>
#include <string_view>

#include "engine/animation/tween.h"
#include "engine/component.h"
#include "engine/enum_names.h"
#include "engine/sound/sound.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui_canvas.h"
#include "game/core/engine_types.h"
#include "game/ui/framework/lui_screen.h"

namespace game {

class LuiViewsController;

// The name of its value is the name of a screen, under which shortcuts are registered.
enum class LuiViewType {
  Settings = 0,
  Hud = 1,
  TitleScreen = 200,
  Classes = 300,
  Affixes = 301,
  Explorer = 302,
  Blacksmith = 303,
  MissionsBoard = 304,
  Inventory = 305,
  CashShop = 306,
  Credits = 307,
  StartRunSelectGameMode = 308,
  StartRunStoryMode = 309,
  StartRunFractureMode = 310,
  StartRunWeeklyMode = 311,
  StartRunDevMode = 312,
  StartRun = 313,
  Fanarts = 315,
  Pets = 316,
  Handbook = 317,
  SkillTree = 318,
  IdleRewards = 319,
  StartRunDailyMode = 320,
  StartRunEventMode = 321,
  StartRunBiWeeklyEventMode = 322,
  MechanicsExplanation = 323,
  Status = 400,
  Missions = 401,
  Revive = 402,
  SkillOrAffixLoot = 403,
  FullSequenceBuilder = 404,
  LootChoices = 405,
  SequenceModifier = 406,
  PassiveLoot = 407,
  SequenceSwapSelection = 408,
  BiElemLoot = 409,
  CurrentSequencePreview = 410,
  RunEnd = 500,
  MaxAscensionBeaten = 501,
  SubView = 1000,  // only a panel of another screen, whose name counts for it
  None = 1001
};
}  // namespace game
template <>
inline constexpr int engine::HighestNamed<game::LuiViewType> = static_cast<int>(game::LuiViewType::None);

namespace game {

enum class LuiViewDisplayType {
  Single = 0,   // replaces all views of its controller
  Stacked = 1,  // hides those below until it is closed
  Additive = 2  // leaves those below as they are
};

// A page of a menu, or a part of one. Its controller shows and hides it.
class LuiView : public engine::Component, public ILuiScreen {
 public:
  AUTHORED(engine::Component, _viewType, _instant, _useRealTime, _displayType, _pausesTime, _soundOnShow,
           _soundOnHide, _defaultSelectedButton, _canBeClosedWithBackButton)

  LuiViewType ViewType() const { return _viewType; }
  LuiViewDisplayType DisplayType() const { return _displayType; }
  bool PausesTime() const { return _pausesTime; }
  bool IsDisplayed() const { return _isDisplayed; }  // or about to be

  // What isn't said is as the view itself has it.
  void SetDisplayed(bool isDisplayed, std::optional<bool> instant = {}, std::optional<bool> useRealTime = {});
  void Show(bool instant, bool useRealTime);
  void Hide(bool instant, bool useRealTime);

  void Close();  // for who is done with it: this one goes, whatever lies over it
  // What a player has begun here ends, also when something else covers the view meanwhile.
  void StartFlow(Routine flow);

  ScreenKind Kind() const override { return ScreenKind::View; }
  engine::SceneObject& ScreenObject() const override { return Owner(); }
  void SetInteractable(bool interactable) override;  // never while it is hidden, or on its way there
  void SelectDefaultButton() override;
  bool CanBeClosedWithBackButton() const override { return _canBeClosedWithBackButton; }
  bool CanClose() const override;
  void GoBack() override;

  Ref<LuiViewsController> Controller;  // that has it on its stack

  void OnCreated() override;
  void OnEnabled() override { SelectDefaultButton(); }
  void OnDestroyed() override;

 private:
  LuiViewType _viewType = LuiViewType::SubView;
  bool _instant = false, _useRealTime = false;
  LuiViewDisplayType _displayType = LuiViewDisplayType::Single;
  bool _pausesTime = false;
  Ref<engine::SoundEvent> _soundOnShow, _soundOnHide;
  Ref<engine::Selectable> _defaultSelectedButton;
  bool _canBeClosedWithBackButton = true;

  engine::Tween _currentTween;
  bool _isChangingState = false;  // fades in or out
  bool _isDisplayed = false;
  bool _isInteractable = true;

  engine::GroupFader& Group() const { return Owner().FindOrAdd<engine::GroupFader>(); }
  void Fade(float alpha, float seconds, bool useRealTime, void (LuiView::*onEnd)());
  void EndShowing();
  void EndHiding();
};

LuiView& ViewOf(const engine::Component& content);

// Whoever taps twice on what opens a screen means nothing that he hasn't seen yet. While the view of this
// control still fades in, it must neither spend anything nor begin a run.
bool IsViewStillComing(const engine::SceneObject& control);

}  // namespace game
