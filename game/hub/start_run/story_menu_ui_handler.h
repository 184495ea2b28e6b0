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
#include "game/core/engine_types.h"
#include "game/core/terms/settings.h"

namespace game {

class HeldSteps;
class LuiButton;
class LuiCenteringScrollView;
class LuiToggle;
class NextMissionUiHandler;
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
           _startRunButton, _mission, _missionChapterLocalizedString, _missionNightmareLocalizedString,
           _defaultSelectedButton, _previousChapterButton, _nextChapterButton)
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
  Ref<NextMissionUiHandler> _mission;
  engine::LocalizedText _missionChapterLocalizedString, _missionNightmareLocalizedString;
  Ref<engine::Selectable> _defaultSelectedButton;
  Ref<LuiButton> _previousChapterButton, _nextChapterButton;

  std::vector<Ref<StoryModeActIconUiHandler>> _actIcons;
  std::vector<Ref<StoryModeChapterBodyUiHandler>> _chapterBodies;  // by the Index of their chapters
  Ref<StoryModeChapterBodyUiHandler> _comingSoon;
  std::vector<Ref<engine::Image>> _corruptedNumberImages;
  Ref<HeldSteps> _steps;

  Chapter _currentlySelectedChapter, _chapterToStart;
  bool _isComingSoonShown = false;
  StoryDifficultyMode _currentDifficulty = StoryDifficultyMode::Normal;
  engine::RoutineHandle _snap;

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

  void OnToggleUpdated(bool isOn);
  static Routine SwitchDifficulty(Ref<StoryMenuUiHandler> menu, StoryDifficultyMode mode);

  void OnDragStarted();
  void OnDragEnded(int index);
  Routine ShowChapterInfo(Chapter chapter, bool isNewAct);

  bool StepTo(int direction);  // whether one can go on

  void StartRun();
};

}  // namespace game
