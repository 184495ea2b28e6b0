#include "game/hub/cutscenes/cutscenes_manager.h"

#include "game/core/managers.h"
#include "game/hub/cutscenes/cutscene_config.h"

namespace game {

using namespace engine;

Routine PlayCutsceneToItsEnd(Ref<CutsceneConfig> cutscene) {
  if (!cutscene || !Managers::Cutscenes) co_return;
  auto isOver = std::make_shared<bool>(false);
  Managers::Cutscenes->PlayCutscene(cutscene, [isOver] { *isOver = true; });
  co_await Until([isOver] { return *isOver; });
}

bool IsCutsceneRunning() { return Managers::Cutscenes && Managers::Cutscenes->IsCutsceneRunning(); }

}  // namespace game
