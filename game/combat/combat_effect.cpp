#include "game/combat/combat_effect.h"

#include "game/combat/projectile_behaviour.h"

namespace game {

Routine CombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity>, Ref<ProjectileBehaviour>, OriginPtr, Done) {
  co_return;
}

}  // namespace game
