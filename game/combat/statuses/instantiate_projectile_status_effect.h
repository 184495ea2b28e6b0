#pragma once

#include "game/combat/projectiles/projectile_volley.h"
#include "game/combat/statuses/status_effect.h"

namespace game {

// Fires projectiles for whoever applied the status, once or in waves.
class InstantiateProjectileStatusEffect : public ProjectileFiringEffect<StatusEffect> {
 public:
  AUTHORED(ProjectileFiringEffect<StatusEffect>, _canTargetUntargetableTargets)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;

 private:
  bool _canTargetUntargetableTargets = false;

  Routine Fire(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin);
};

}  // namespace game
