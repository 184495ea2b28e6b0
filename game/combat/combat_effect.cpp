#include "game/combat/combat_effect.h"

#include "game/combat/projectile_behaviour.h"

namespace game {

Routine CombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity>, Ref<ProjectileBehaviour>, OriginPtr, Done) {
  co_return;
}

Routine InstantCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                         OriginPtr origin, Done onEffectEnd) {
  Apply(caster, target, origin);
  if (onEffectEnd) onEffectEnd();
  co_return;
}

}  // namespace game
