#include "game/ui/items/level_widgets.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AdventurerLevelUiHandler);
REGISTER_TYPE(CorruptionLevelSelectorUiHandler);

void AdventurerLevelUiHandler::Initialize(int level) {
  if (_corruptedNumberImages.empty())
    for (auto* image : _spriteParents->FindAll<Image>()) _corruptedNumberImages.emplace_back(image);
  Managers::GlobalUi->FillWithCorruptedNumbers(level + 1, _corruptedNumberImages);
}

void CorruptionLevelSelectorUiHandler::Initialize(int currentLevel, int minLevel, int maxLevel) {
  _currentLevel = currentLevel;
  _minLevel = minLevel;
  _maxLevel = maxLevel;
  UpdateLevelAndButtons();
}

void CorruptionLevelSelectorUiHandler::OnDecreaseLevel() {
  _currentLevel = std::max(_minLevel, _currentLevel - 1);
  UpdateLevelAndButtons();
}
void CorruptionLevelSelectorUiHandler::OnIncreaseLevel() {
  _currentLevel = std::min(_maxLevel, _currentLevel + 1);
  UpdateLevelAndButtons();
}

void CorruptionLevelSelectorUiHandler::UpdateLevelAndButtons() {
  _level->Initialize(_currentLevel);
  UiUtils::SetShown(_decreaseLevelButton, _currentLevel > _minLevel);
  UiUtils::SetShown(_increaseLevelButton, _currentLevel < _maxLevel);
}

}  // namespace game
