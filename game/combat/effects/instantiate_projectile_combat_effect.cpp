#include "game/combat/effects/instantiate_projectile_combat_effect.h"

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_direction_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(InstantiateProjectileCombatEffect);

Routine InstantiateProjectileCombatEffect::ApplyEffect(Ref<FighterEntity> caster, Ref<FighterEntity> target,
                                                       OriginPtr origin, Done onEffectEnd) {
  ProjectileVolley::Shooter shooter{&Owner(), caster, target, origin, {}};
  if (_waves._sharedAlreadyHitFighters) shooter.HitAmountByFighter = std::make_shared<HitAmountByFighter>();
  PoolCheckouts<ProjectileBehaviour> projectiles;
  co_await FireWaves(caster, [&](float angleOffset) {
    if (_snapTowardsTarget && caster && caster->Direction && target)
      caster->Direction->LookInDirection(target->Owner().Position() - caster->Owner().Position(), true);
    std::ranges::copy(_volley.Fire(shooter, angleOffset), std::back_inserter(projectiles));
  });
  if (_resetHitEnemiesAfterDelay && _resetHitEnemiesDelay > 0) {
    co_await Seconds(_resetHitEnemiesDelay);
    for (const auto& projectile : projectiles)
      if (projectile.IsCurrent()) projectile.Entity->ResetHitFighters();
  }
  if (_waves._waitForAllProjectilesDestruction) co_await AllReturned(projectiles, origin->AnalyticsName());
  if (onEffectEnd) onEffectEnd();
}

Routine InstantiateProjectileCombatEffect::ApplyEffectOnProjectile(Ref<FighterEntity> caster,
                                                                   Ref<ProjectileBehaviour> projectile,
                                                                   OriginPtr origin, Done onEffectEnd) {
  co_await ApplyEffect(caster, projectile->Caster(), origin, onEffectEnd);
}

}  // namespace game
