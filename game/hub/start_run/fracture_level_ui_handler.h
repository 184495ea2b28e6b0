#pragma once

#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

class AdventurerLevelUiHandler;
class FractureLevelController;
class LuiButton;
class RunModifierListUiHandler;

// A crack in the list: where it leads, and what makes it harder, as far as one has got.
class FractureLevelUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _animator, _adventurerLevelUiHandler, _name, _areaIconsParent, _areaIcons,
           _unknownBiomeIcon, _runModifiersParent, _checkmark, _unavailableGraphics, _objective)
  OPERATIONS(engine::Component, DevCheatCompletion)

  void Initialize(std::shared_ptr<FractureLevelController> level, bool isSelected);
  void SetSelected(bool isSelected);
  void UpdateInfo();

  void DevCheatCompletion();

 private:
  Ref<engine::Animator> _animator;
  Ref<AdventurerLevelUiHandler> _adventurerLevelUiHandler;
  Ref<engine::Label> _name;
  Ref<engine::SceneObject> _areaIconsParent;
  std::vector<Ref<engine::Image>> _areaIcons;
  Ref<engine::Sprite> _unknownBiomeIcon;  // of an area that is drawn by chance
  Ref<RunModifierListUiHandler> _runModifiersParent;
  Ref<engine::SceneObject> _checkmark, _unavailableGraphics;
  Ref<engine::Label> _objective;  // what to do for it, while it is locked

  std::shared_ptr<FractureLevelController> _fractureLevel;
  bool _isSelected = false, _isReachedAndUnlocked = false;
  std::vector<Ref<LuiButton>> _runModifiersButtons;

  void RefreshBiomeIcons();
  void RefreshRunModifiers();
  void RefreshSelectionState();
};

}  // namespace game
