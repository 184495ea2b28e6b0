#include "game/ui/framework/double_tap.h"

#include "engine/ui/ui_canvas.h"
#include "game/ui/framework/lui_view.h"

namespace game {

using namespace engine;

bool IsViewStillComing(const SceneObject& control) {
  for (auto* node = &control; node; node = node->Parent()) {
    auto* fader = node->Find<LuiView>() ? node->Find<GroupFader>() : nullptr;
    if (fader && fader->Alpha < 1) return true;
  }
  return false;
}

}  // namespace game
