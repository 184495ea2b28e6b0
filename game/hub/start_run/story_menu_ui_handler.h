#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/app/settings.h"
#include "game/core/engine_types.h"
#include "game/live/mission_controller.h"
#include "game/ui/controls/action_hint.h"

namespace game {

class LuiButton;
class LuiCenteringScrollView;
class LuiToggle;
class MissionUiHandler;
class RunModifierListUiHandler;
class StoryModeActConfig;
class StoryModeActIconUiHandler;
class StoryModeChapterBodyUiHandler;
class StoryModeChapterController;

// The map of the story, in one of two difficulties. The chapter in its middle is the one that begins.
class StoryMenuUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _toggle, _nightmareObjective, _chapterIconsParent, _chapterIcon,
           _chapterIconsSeparator, _actChapterText, _actChapterLocalizedString,
           _chapterComingSoonLocalizedString, _chapterName, _chapterDescription, _nightmareTitle,
           _runModifiersParent, _chapterBackground, _centeringScrollView, _chapterBodyParent, _firstPartBody,
           _secondPartBody, _thirdPartBody, _wholeMapBody, _comingSoonBody, _chapterDifficultyParent,
           _startRunButton, _mission, _missionCurrentChapter, _missionChapterLocalizedString,
           _missionNightmareLocalizedString, _allMissionsCleared, _defaultSelectedButton, _previousChapter,
           _nextChapter, _previousChapterButton, _nextChapterButton, _repeatDelay, _repeatInterval)
  OPERATIONS(engine::Component, OnStartButtonClicked, MoveToAdjacentChapter, SimulateFailedRun,
             SimulateRunVictory)

  void OnStartButtonClicked();
  void MoveToAdjacentChapter(int direction);  // by one of the arrows

  // For developers.
  void SimulateFailedRun(int completionPercentage);
  void SimulateRunVictory();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  using Chapter = std::shared_ptr<StoryModeChapterController>;
  using Template = engine::AssetRef<engine::SceneObject>;

  Ref<LuiToggle> _toggle;                  // on: nightmare
  Ref<engine::Label> _nightmareObjective;  // what to do for it, while it is locked
  Ref<engine::SceneObject> _chapterIconsParent;
  Template _chapterIcon, _chapterIconsSeparator;
  Ref<engine::Label> _actChapterText;
  engine::LocalizedText _actChapterLocalizedString, _chapterComingSoonLocalizedString;
  Ref<engine::Label> _chapterName, _chapterDescription;
  Ref<engine::SceneObject> _nightmareTitle;
  Ref<RunModifierListUiHandler> _runModifiersParent;
  Ref<engine::Image> _chapterBackground;
  Ref<LuiCenteringScrollView> _centeringScrollView;
  Ref<engine::SceneObject> _chapterBodyParent;
  Template _firstPartBody, _secondPartBody, _thirdPartBody, _wholeMapBody, _comingSoonBody;
  Ref<engine::SceneObject> _chapterDifficultyParent;  // its images are the digits
  Ref<LuiButton> _startRunButton;
  Ref<MissionUiHandler> _mission;
  Ref<engine::Label> _missionCurrentChapter;
  engine::LocalizedText _missionChapterLocalizedString, _missionNightmareLocalizedString;
  Ref<engine::SceneObject> _allMissionsCleared;
  Ref<engine::Selectable> _defaultSelectedButton;
  ActionHint _previousChapter, _nextChapter;
  Ref<LuiButton> _previousChapterButton, _nextChapterButton;
  float _repeatDelay = 0.4f, _repeatInterval = 0.1f;

  std::vector<Ref<StoryModeActIconUiHandler>> _actIcons;
  std::vector<Ref<StoryModeChapterBodyUiHandler>> _chapterBodies;  // by the Index of their chapters
  Ref<StoryModeChapterBodyUiHandler> _comingSoon;
  std::vector<Ref<engine::Image>> _corruptedNumberImages;
  std::string _parentScreenName;

  Chapter _currentlySelectedChapter;
  bool _isComingSoonShown = false;
  StoryDifficultyMode _currentDifficulty = StoryDifficultyMode::Normal;
  engine::RoutineHandle _snap, _repeat;
  Ref<engine::InputAction> _heldChapterAction;

  const std::vector<Chapter>& Chapters() const;
  int LastIndex() const { return static_cast<int>(Chapters().size()) - 1; }
  Ref<StoryModeActConfig> ActOf(const Chapter& chapter) const;

  void MakeActIcons();
  void MakeChapterBodies();

  void RefreshModeState(StoryDifficultyMode mode);
  void RefreshAvailableChapters();
  void RefreshSelectedChapterUi();
  void RefreshSteps();
  void RefreshMissionUi();
  void ShowBackground();
  void SelectDefaultButton();

  void ClaimAvailableRewards(const MissionPtr& mission);
  void OnToggleUpdated(bool isOn);
  static Routine SwitchDifficulty(Ref<StoryMenuUiHandler> menu, StoryDifficultyMode mode);

  void OnDragStarted();
  void OnDragEnded(int index);
  Routine ShowChapterInfo(Chapter chapter, bool isNewAct);

  void OnPreviousChapterAction(const engine::InputContext& context);
  void OnNextChapterAction(const engine::InputContext& context);
  void HearStep(const engine::InputContext& context, const Ref<engine::InputAction>& action, int direction);
  bool StepTo(int direction);  // whether one can go on
  Routine RepeatStep(int direction);
  void StopHeldAction();
  void UpdateActionHints(const std::string& controlScheme);

  void StartRun();
};

}  // namespace game
