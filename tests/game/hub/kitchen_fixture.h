#pragma once

#include <string>

#include "engine/world.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {

// In the kitchen, once everybody there has introduced himself.
class KitchenTest : public ScreensTest {
 protected:
  KitchenTest() {
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"}) Watch(scene);
    engine::World::Current().LoadScene("Hub");
    Run(0.5);
  }

  static ProgressionManager& Progression() { return *Managers::Progression; }
  static engine::SceneObject& View(LuiViewType view) { return Ui().GetSceneView(view).Owner(); }

  void TapButton(const std::string& id, double seconds = 0.1) {
    Tap(Ui().ButtonOf(id)->Owner());
    Run(seconds);
  }
  static bool IsUsable(const std::string& id) { return Ui().ButtonOf(id)->IsInteractable(); }
};

}  // namespace game
