// What the driver can read of saves.
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "game/app/saves/save_manager.h"
#include "game/core/managers.h"

namespace game {

using engine::Json;

static const engine::StateReport saves(
    "saves", "whether the game can be saved, how long it was played, and whether a run waits", [](auto&) {
      if (!Managers::SaveManager) return Json();
      auto& manager = *Managers::SaveManager;
      return Json{
          {"isLoaded", manager.FullSave != nullptr},
          {"canSave", manager.HasInitializedProgressionObjects && manager.CanSaveCurrentRuntimeState()},
          {"playTime", manager.PlayTime().TotalSeconds()},
          {"hasRun", manager.GetOngoingRunData() != nullptr}};
    });

}  // namespace game
