#pragma once

#include "game/combat/effects/combat_effect.h"
#include "game/combat/projectiles/projectile_volley.h"

namespace game {

// Fires projectiles, once or in waves.
class InstantiateProjectileCombatEffect : public ProjectileFiringEffect<CombatEffect> {
 public:
  AUTHORED(ProjectileFiringEffect<CombatEffect>, _snapTowardsTarget, _resetHitEnemiesAfterDelay,
           _resetHitEnemiesDelay)

  Routine ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target, OriginPtr origin,
                      Done onEffectEnd) override;
  // Fires back at whoever shot it.
  Routine ApplyEffectOnProjectile(Ref<FighterEntity> caster, Ref<ProjectileBehaviour> projectile,
                                  OriginPtr origin, Done onEffectEnd) override;

 private:
  bool _snapTowardsTarget = false;  // turns the caster before each wave
  bool _resetHitEnemiesAfterDelay = false;
  float _resetHitEnemiesDelay = -1;
};

}  // namespace game
