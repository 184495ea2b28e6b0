#pragma once

#include <vector>

#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// A bar that is as wide as the part of its parent that is done.
class LuiProgressBar : public engine::Component {
 public:
  AUTHORED(engine::Component, _currentProgressValue, _maxProgressValue, _textParent, _progressBarParent,
           _progressBar)

  void UpdateProgressBar(int currentProgress, int maxProgress, bool displayText);
  void UpdateProgressBarRatio(float fillRatio);

 private:
  Ref<engine::Label> _currentProgressValue, _maxProgressValue;
  Ref<engine::SceneObject> _textParent;
  Ref<engine::LayoutRect> _progressBarParent, _progressBar;
};

// Colours the rows of a list in turn.
class LuiAlternateChildrenBackgroundColor : public engine::Component {
 public:
  AUTHORED(engine::Component, _colors)
  void OnEnabled() override;

 private:
  std::vector<engine::Color> _colors;
};

}  // namespace game
