#pragma once

#include <vector>

#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

class LuiButton;

// A level in drawn digits. It is counted from 0 and shown from 1.
class AdventurerLevelUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _spriteParents)
  void Initialize(int level);

 private:
  Ref<engine::SceneObject> _spriteParents;  // has an image for each digit
  std::vector<Ref<engine::Image>> _corruptedNumberImages;
};

// A level between two buttons that change it.
class CorruptionLevelSelectorUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _level, _decreaseLevelButton, _increaseLevelButton)
  OPERATIONS(engine::Component, OnDecreaseLevel, OnIncreaseLevel)

  void Initialize(int currentLevel, int minLevel, int maxLevel);
  int CurrentLevel() const { return _currentLevel; }
  void OnDecreaseLevel();
  void OnIncreaseLevel();

 private:
  Ref<AdventurerLevelUiHandler> _level;
  Ref<LuiButton> _decreaseLevelButton, _increaseLevelButton;
  int _currentLevel = 0, _minLevel = 0, _maxLevel = 0;

  void UpdateLevelAndButtons();
};

}  // namespace game
