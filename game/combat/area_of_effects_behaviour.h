#pragma once

#include <vector>

#include "engine/animation/animator.h"
#include "game/combat/combat_effect.h"
#include "game/combat/status_picker.h"
#include "game/combat/target_selection.h"
#include "game/combat/value_scaling.h"
#include "game/core/generic_pooled_entity.h"

namespace game {

// A zone, on the floor or around a fighter, that applies its effects to whoever is inside.
class AreaOfEffectsBehaviour : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity)

  // On the inactive object, once it stands in its place. It may follow an object.
  void Initialize(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                  Ref<engine::SceneObject> transformToFollow = {});

  uint32_t PoolCheckoutVersion() const { return _poolCheckoutVersion; }
  bool IsCurrentCheckout(uint32_t checkoutVersion) const;  // and still in use
  void DestroyAoe();

 private:
  uint32_t _poolCheckoutVersion = 0;
};

}  // namespace game
