#include "game/core/fx_pooled_entity.h"

#include "engine/template.h"
#include "game/core/coroutine_utils.h"
#include "game/core/managers.h"
#include "game/core/pooled_entities_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FxPooledEntity);

namespace {
// Later, because an object that is being switched off can't move back to its pool yet.
Routine ReleaseIfStillOff(Ref<FxPooledEntity> effect) {
  co_await NextFrame();
  if (effect && !effect->Owner().IsActive()) effect->ReleaseToPool();
}
}  // namespace

void FxPooledEntity::OnCreated() { Owner().SetActive(false); }

void FxPooledEntity::OnEnabled() {
  if (deactivateAfterTime > 0)
    StartRoutine(CoroutineUtils::DoAfterDelay([this] { ReleaseToPool(); }, deactivateAfterTime));
}

void FxPooledEntity::OnDisabled() {
  if (IsCheckedOut() && Managers::PooledEntities)
    Managers::PooledEntities->StartRoutine(ReleaseIfStillOff(this));
}

}  // namespace game
