#include "game/ui/items/item_tiles.h"

#include "engine/ui/controls.h"
#include "engine/world.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"

namespace game {

using namespace engine;

SceneObject& ItemTiles::Take(const RecyclingList& list, const AssetRef<SceneObject>& tile) {
  while (!_waiting.empty()) {
    auto waiting = _waiting.back();
    _waiting.pop_back();
    if (!waiting) continue;
    waiting->SetActive(true);
    return *waiting;
  }
  auto& made = Instantiate(*tile.Load(), &list.Content->Owner());
  made.FindOrAdd<LuiLoopScrollRectCellNavigation>();
  made.Find<Button>()->Navigation.Mode =
      list.IsVertical ? NavigationMode::Horizontal : NavigationMode::Vertical;
  return made;
}

// Without its id, which the next tile of that index takes over.
void ItemTiles::PutAway(SceneObject& tile, SceneObject& keeper) {
  tile.Find<LuiButton>()->InitializeId("");
  tile.SetActive(false);
  tile.SetParent(&keeper);
  _waiting.emplace_back(&tile);
}

void ItemTiles::SelectFirst(const RecyclingList& list) {
  for (auto& tile : list.Content->Owner().Children())
    if (auto* button = tile->IsActive() ? tile->Find<Selectable>() : nullptr) {
      if (button->IsInteractable) button->Select();
      return;
    }
}

}  // namespace game
