#include "game/ui/items/star_widgets.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

REGISTER_TYPE(StarUiComponent);
REGISTER_TYPE(CharacterStarUpgradeUi);

void StarUiComponent::ToggleStar(StarState state) {
  switch (state) {
    case StarState::Empty:
      _image->Sprite = _empty;
      return;
    case StarState::Filled:
      _image->Sprite = _filled;
      return;
  }
  throw engine::ArgumentOutOfRange("state", state);
}

void CharacterStarUpgradeUi::Initialize(int starLevel, bool unlocked, const std::string& text) {
  _stars.clear();
  for (auto* star : UiUtils::EnsureChildrenElementsAmount<StarUiComponent>(*_starsParent, starLevel))
    _stars.emplace_back(star);
  for (auto& label : _texts) label->Text = text;
  UpdateState(unlocked);
}

void CharacterStarUpgradeUi::UpdateState(bool unlocked) {
  for (auto& star : _stars) star->ToggleStar(unlocked ? StarState::Filled : StarState::Empty);
  UiUtils::SetShown(_unlocked, unlocked);
  UiUtils::SetShown(_locked, !unlocked);
}

}  // namespace game
