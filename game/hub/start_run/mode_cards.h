#pragma once

#include <vector>

#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "game/core/engine_types.h"
#include "game/core/terms/settings.h"

namespace game {

class IInventoryItemController;
class LuiButton;
class UnlockableMechanicConfig;

// A way to play. While it is still locked, its card says what to do for it.
class ModeCardUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _gameModeUmc, _selectModeButton, _lockedObjects, _unlockedObjects,
           _unlockObjective)

  bool IsUnlocked() const;
  void UpdateState();
  const Ref<LuiButton>& SelectModeButton() const { return _selectModeButton; }

  void OnCreated() override;
  void OnEnabled() override { UpdateState(); }

 private:
  Ref<UnlockableMechanicConfig> _gameModeUmc;  // none: always open
  Ref<LuiButton> _selectModeButton;
  std::vector<Ref<engine::SceneObject>> _lockedObjects, _unlockedObjects;  // seen while it is so
  Ref<engine::Label> _unlockObjective;

  void CheckIfUnlocked(const IInventoryItemController& item, int oldAmount);
};

// All ways to play. One of them changes every two weeks.
class SelectGameModeUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _currentWeeklyModeName, _timeBeforeNextWeeklyMode, _gameModesParent,
           _scrollRect)
  OPERATIONS(engine::Component, ChooseStoryDifficulty)

  void ChooseStoryDifficulty(StoryDifficultyMode mode);

  void OnEnabled() override { InitializeBiWeeklyMode(); }

 private:
  std::vector<Ref<engine::Label>> _currentWeeklyModeName, _timeBeforeNextWeeklyMode;  // each shows the same
  Ref<engine::SceneObject> _gameModesParent;
  Ref<engine::ScrollView> _scrollRect;

  void InitializeBiWeeklyMode();
};

}  // namespace game
