#pragma once

#include "game/core/managers.h"
#include "game/player/player_inputs_manager.h"

namespace game {

// A breath, in which nobody can press anything else. Then the run begins, if its menu is still there.
template <class Menu>
Routine StartSoon(Ref<Menu> menu, void (Menu::*startRun)()) {
  co_await Managers::PlayerInputs->RestUiInputs(0.5f);
  if (menu) ((*menu).*startRun)();
}

}  // namespace game
