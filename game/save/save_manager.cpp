#include "game/save/save_manager.h"

#include "game/core/managers.h"

namespace game {

void SaveCurrentProgression() {
  if (Managers::SaveManager) Managers::SaveManager->SaveCurrentProgressionInLocal();
}

}  // namespace game
