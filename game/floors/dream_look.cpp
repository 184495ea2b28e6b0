#include "game/floors/dream_look.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"

namespace game {

REGISTER_TYPE(DreamtSize);

void DreamtSize::OnStarted() {
  bool isDreamt = Managers::Run && Managers::Run->RunSetup && Managers::Run->RunSetup->SpecificConfig &&
                  Managers::Run->RunSetup->SpecificConfig->GameMode() == GameMode::StoryNightmare;
  if (isDreamt) Owner().SetLocalScale(_scale);
}

}  // namespace game
