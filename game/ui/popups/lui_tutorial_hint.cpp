#include "game/ui/popups/lui_tutorial_hint.h"

#include "engine/log.h"
#include "engine/template.h"
#include "engine/ui/ui_canvas.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiTutorialHint);

void LuiTutorialHint::Initialize(const std::string& buttonId) {
  auto* button = Managers::GlobalUi->ButtonOf(buttonId);
  if (!button) {
    Log::Warning("there is no button '" + buttonId + "' to point at", Name());
    return Owner().SetActive(false);
  }
  if (button->Button()) button->Button()->Select();
  auto& rect = *LayoutRect::Of(button->Owner());
  _hintUnmask->Target = &rect;
  auto* picture = button->Owner().FindInChildren<Image>();
  if (_hintImage && picture) _hintImage->Sprite = picture->Sprite;
  PointAt(rect);
}

// From above, or from below where there is no room for the hand.
void LuiTutorialHint::PointAt(const LayoutRect& button) {
  auto& canvas = *LayoutRect::Of(_handIconParent->Canvas().Owner());
  Rect screen = canvas.Area(), target = button.AreaIn(canvas);
  constexpr float Gap = 30;
  float height = _handIconParent->CurrentSize().y;
  float distance = (target.Size().y + height) / 2 + Gap;
  bool isAbove = target.Center().y + distance + height / 2 <= screen.max.y;
  Vec2 place = target.Center() + Vec2{0, isAbove ? distance : -distance};
  _handIconParent->Owner().SetActive(place.y - height / 2 >= screen.min.y);
  _handIconParent->Owner().SetPosition(canvas.Owner().Place().Point(place));
  _handIconParent->Owner().SetRotation(isAbove ? 0 : 180);
}

}  // namespace game
