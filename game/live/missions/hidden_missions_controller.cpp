#include "game/live/missions/hidden_missions_controller.h"

#include "engine/template.h"
#include "game/core/managers.h"

namespace game {

using namespace engine;

REGISTER_TYPE(HiddenMissionsConfig);

HiddenMissionsController::HiddenMissionsController(const SerializableHiddenMissionsState* saved)
    : Config(Assets::Current().Load<HiddenMissionsConfig>("HiddenMissionsConfig")),
      Missions(BuildMissions(Config->HiddenMissions(), saved ? &saved->Missions : nullptr, true)) {
  Managers::GameMetrics->RegisterMetricEventHandler(
      {this, &HiddenMissionsController::GameMetricsEventHandler});
}

void HiddenMissionsController::Dispose() {
  Managers::GameMetrics->UnregisterMetricEventHandler(
      {this, &HiddenMissionsController::GameMetricsEventHandler});
}

}  // namespace game
