#include "game/ui/widgets/lui_progress_bar.h"

#include <algorithm>

#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiProgressBar);
REGISTER_TYPE(LuiAlternateChildrenBackgroundColor);

void LuiProgressBar::UpdateProgressBar(int currentProgress, int maxProgress, bool displayText) {
  float part = maxProgress > 0 ? static_cast<float>(currentProgress) / static_cast<float>(maxProgress) : 0;
  _progressBar->SetWidth(_progressBarParent->CurrentSize().x * part);
  _textParent->SetActive(displayText);
  if (!displayText) return;
  _currentProgressValue->Text = std::to_string(currentProgress);
  _maxProgressValue->Text = std::to_string(maxProgress);
}

void LuiProgressBar::UpdateProgressBarRatio(float fillRatio) {
  _progressBar->SetWidth(_progressBarParent->CurrentSize().x * std::clamp(fillRatio, 0.f, 1.f));
  _textParent->SetActive(false);
}

void LuiAlternateChildrenBackgroundColor::OnEnabled() {
  if (_colors.empty()) return;
  size_t index = 0;
  for (auto& child : Owner().Children()) {
    if (auto* image = child->Find<Image>()) image->Color = _colors[index % _colors.size()];
    ++index;
  }
}

}  // namespace game
