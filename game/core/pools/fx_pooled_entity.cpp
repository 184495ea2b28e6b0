#include "game/core/pools/fx_pooled_entity.h"

#include "engine/template.h"
#include "game/core/time/coroutine_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FxPooledEntity);

void FxPooledEntity::OnCreated() { Owner().SetActive(false); }

void FxPooledEntity::OnEnabled() {
  if (deactivateAfterTime > 0)
    StartRoutine(CoroutineUtils::DoAfterDelay([this] { ReleaseToPool(); }, deactivateAfterTime));
}

}  // namespace game
