#pragma once

#include <vector>

#include "game/combat/status_core.h"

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
  virtual void EndEffect(Ref<FighterEntity> /*target*/, const StatusContextPtr& /*status*/,
                         const OriginPtr& /*origin*/) {}
  virtual void UpdateParameters(StatusCore& /*currentStatus*/, int /*newStacksAmount*/,
                                int /*newScalingLevel*/) {}
  virtual void ResetEffect() { StopAllRoutines(); }  // for the next use from the pool
};

// When the effects below it happen.
class StatusBehaviour : public engine::Component {
 public:
  AUTHORED(engine::Component)

 protected:
  // The trigger. After each wait it has to ask whether its application is still the present one.
  virtual Routine ExecuteBehaviour() = 0;
};

}  // namespace game
