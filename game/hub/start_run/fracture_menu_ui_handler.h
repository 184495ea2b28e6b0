#pragma once

#include <memory>
#include <vector>

#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class FractureLevelController;
class FractureLevelUiHandler;
class HeldSteps;
class LuiButton;
class LuiCenteringScrollView;
class NextMissionUiHandler;
class RunComponentsConfig;
class SchoolStabilizationUiHandler;

// The cracks, one below the other. The one in the middle begins, if one has got that far.
class FractureMenuUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _centeringScrollView, _levelsScrollRoot, _corruptedNumbersParent, _levelName,
           _levelDescription, _startRunButton, _mission, _missionLevelLocalizedString, _schoolStabilization)
  OPERATIONS(engine::Component, OnStartButtonClicked, SimulateFailedRun, SimulateRunVictory)

  void OnStartButtonClicked();

  // For developers.
  void SimulateFailedRun(int completionPercentage);
  void SimulateRunVictory();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  Ref<LuiCenteringScrollView> _centeringScrollView;
  Ref<engine::SceneObject> _levelsScrollRoot;        // its first child is the row that is copied
  Ref<engine::SceneObject> _corruptedNumbersParent;  // its images are the digits
  Ref<engine::Label> _levelName, _levelDescription;
  Ref<LuiButton> _startRunButton;
  Ref<NextMissionUiHandler> _mission;
  engine::LocalizedText _missionLevelLocalizedString;
  Ref<SchoolStabilizationUiHandler> _schoolStabilization;

  std::vector<Ref<FractureLevelUiHandler>> _levelUiHandlers;  // by the Index of their levels
  std::shared_ptr<FractureLevelController> _currentlySelectedLevel;
  std::vector<Ref<engine::Image>> _corruptedNumberImages;
  Ref<HeldSteps> _steps;
  engine::RoutineHandle _snap;
  bool _isStarting = false;

  int LastIndex() const { return static_cast<int>(_levelUiHandlers.size()) - 1; }
  void MakeRows();

  void RefreshModeUi();
  void RefreshMissionUi();
  void SelectLevel(int index, bool isAnimated);
  void RefreshSelectedLevelUi();
  Routine RefreshSelectedLevelSoon();
  void UpdateStartRunButton();
  void SelectStartButton();

  void MoveTo(int index);
  bool MoveToAdjacentLevel(int direction);  // whether one can go on
  void OnDragStarted() { StopRoutine(_snap); }
  void OnDragEnded(int index) { SelectLevel(index, true); }

  bool CanStartSelectedLevel() const;
  RunComponentsConfig SelectedRun() const;
  void StartRun();
};

}  // namespace game
