#pragma once

#include "engine/world.h"
#include "game/combat/statuses/status_core.h"

namespace game {

// What a status does to its target when one of its behaviours says so.
class StatusEffect : public engine::Component {
 public:
  AUTHORED(engine::Component)

  virtual void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                           const OriginPtr& origin) = 0;
  virtual void ApplyEffectWithDamage(Ref<FighterEntity> target, const StatusContextPtr& status,
                                     const OriginPtr& origin, int /*damageAmount*/) {
    ApplyEffect(target, status, origin);
  }
  // Called at the end of each status, also when the effect was never applied.
  virtual void EndEffect(Ref<FighterEntity> /*target*/, const StatusContextPtr& /*status*/,
                         const OriginPtr& /*origin*/) {}
  virtual void UpdateParameters(StatusCore& /*currentStatus*/, int /*newStacksAmount*/,
                                int /*newScalingLevel*/) {}
  virtual void ResetEffect() { StopAllRoutines(); }  // when the status returns to its pool
};

}  // namespace game
