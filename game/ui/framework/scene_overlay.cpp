#include <algorithm>

#include "engine/world.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"

// What is seen while one scene takes the place of another.

namespace game {

using namespace engine;

void SceneLoadManager::ShowBlackOverlay(bool instant) {
  Guarded(this, "the black overlay", [=] { Managers::GlobalUi->ToggleBlackOverlay(true, instant); });
}

// The old scene goes on behind the overlay, so the player must get somewhere.
void SceneLoadManager::OnSceneFailed(const std::string& scene, const std::string&) {
  std::erase(_loading, scene);
  bool hasProgress = Managers::Progression && Managers::Progression->Inventory;
  std::string home = hasProgress ? "Hub" : "StartScreen";
  if (scene != home)
    LoadSceneAsync(home, true);
  else
    Managers::GlobalUi->ToggleBlackOverlay(false, true);
}

}  // namespace game
