#include "game/combat/areas/aoe_spawn.h"

#include "engine/errors.h"
#include "game/core/managers.h"
#include "game/core/pools/pooled_entities_manager.h"

namespace game {

using namespace engine;

PoolCheckout<AreaOfEffectsBehaviour> AoeSpawn::Checkout(const AssetRef<SceneObject>& areaTemplate) const {
  auto prepare = [this](SceneObject& object) {
    auto* area = object.Find<AreaOfEffectsBehaviour>();
    if (!area) throw OperationInvalid(fmt::format("'{}' is no area of effects", object.Name));
    object.SetPosition(Position);
    area->Initialize(Caster, Target, Origin, TransformToFollow);
    if (Rotation) object.SetRotation(*Rotation);
    if (Parent) object.SetParent(Parent.Get(), Keep::WorldPlace);
  };
  return *Managers::PooledEntities->CheckoutAoe(areaTemplate, prepare).Find<AreaOfEffectsBehaviour>();
}

}  // namespace game
