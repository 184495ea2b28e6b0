#include "game/ui/widgets/ui_utils.h"

#include "game/ui/framework/lui_popup.h"
#include "game/ui/framework/lui_view.h"

namespace game {

std::string UiUtils::GetParentScreenName(const engine::SceneObject& object) {
  for (auto* node = &object; node; node = node->Parent()) {
    if (node->Find<LuiPopup>()) return node->Name;
    auto* view = node->Find<LuiView>();
    if (view && view->ViewType() != LuiViewType::SubView)
      return std::string(engine::NameOf(view->ViewType()));
  }
  return "";
}

}  // namespace game
